/*
 * Serves the cost history of a product and the price history of a price level to signed-in users,
 * turning the request's id and limit into arguments for two queries.
 */
import { invalidInput } from "../../../../common/business-error.ts"
import { readId } from "../../../service-access/rest/request-values.ts"
import { type RouteRequest, resource } from "../../../service-access/rest/resource.ts"
import { listCostHistory, listPriceHistory } from "./cost-history.ts"

const DEFAULT_LIMIT = 50
const LARGEST_LIMIT = 500

/**
 * Without a limit 50 rows are asked for; 2000 is cut to 500.
 */
const parseLimit = (text: unknown) => Math.min(readId(text) ?? DEFAULT_LIMIT, LARGEST_LIMIT)

const history =
  (list: (id: number, limit: number) => unknown, refusal: string) =>
  ({ params, query }: RouteRequest) => {
    // An id of 0 is refused like an unreadable one, before the query runs.
    const id = readId(params.id)
    if (!id) throw invalidInput(refusal)
    return list(id, parseLimit(query.limit))
  }

export const costHistories = resource("/", {
  "GET /products/:id/cost-history": {
    access: "signed-in",
    run: history(listCostHistory, "Producto inválido"),
  },
  "GET /product-prices/:id/price-history": {
    access: "signed-in",
    run: history(listPriceHistory, "Precio inválido"),
  },
})
