import { type QueryKey, useMutation, useQuery } from "@tanstack/react-query"
import type { ProductSummaryRow } from "../../../common/catalogue/products.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import { fromList } from "../../shell/forms/record-dialog.tsx"
import { api, payloadOf } from "../../shell/http/api.ts"
import { queryClient } from "../../shell/http/query-client.ts"

export interface Grouping {
  id: number
  name: string
}

/** Packagings and categories both group products, and are read and written alike. */
export function groupingService<Row extends Grouping, Payload>(
  path: string,
  keys: { list: QueryKey; products: QueryKey },
  normalize = (row: Row) => row,
) {
  const NONE: Row[] = []
  const readProducts = (id: number) => payloadOf(api.get<ProductSummaryRow[]>(`${path}/${id}/products`))
  const readList = async () => (await payloadOf(api.get<Row[]>(path))).map(normalize)

  return {
    /** Those in use, by name; empty until they arrive. */
    useList: () => {
      const { data, isLoading, error, refetch } = useQuery({ queryKey: keys.list, queryFn: readList })
      return { data: data ?? NONE, isRead: data !== undefined, isLoading, error, refetch }
    },
    /** As it is stored by now. */
    read: fromList(readList),
    readProducts,
    useProductsOf: (id: number) =>
      useQuery({
        queryKey: [...keys.products, id],
        queryFn: () => readProducts(id),
      }),
    useSave: () =>
      useMutation({
        mutationFn: async ({ id, payload }: { id: number | null; payload: Payload }) =>
          normalize(
            await payloadOf(id ? api.put<Row>(`${path}/${id}`, payload) : api.post<Row>(path, payload)),
          ),
        onSuccess: (row, { id }) => {
          // The form that asked for a new one selects it at once, before the list is read again.
          if (!id) queryClient.setQueryData<Row[]>(keys.list, (rows = []) => [...rows, row])
          invalidateInventoryQueries()
        },
      }),
    archive: async (id: number) => {
      await api.put(`${path}/${id}/archive`)
      await invalidateInventoryQueries()
    },
  }
}

export type GroupingService<Row extends Grouping> = Omit<
  ReturnType<typeof groupingService<Row, never>>,
  "useSave"
>
