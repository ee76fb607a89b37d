import { useQuery } from "@tanstack/react-query"
import type { CustomerCategory } from "../../common/access/customers.ts"
import { api, payloadOf } from "../shell/http/api.ts"
import { refresh } from "../shell/operations/refresh.ts"
import { useIsCloudMode } from "../shell/profile/app-mode.ts"

const CATEGORIES_KEY = ["customer-categories"] as const

const getCustomerCategories = () => payloadOf(api.get<CustomerCategory[]>("/customer-categories"))

/** Only the cloud service keeps them. */
export const useCustomerCategories = () =>
  useQuery({ queryKey: CATEGORIES_KEY, queryFn: getCustomerCategories, enabled: useIsCloudMode() })

/** Ends when the list holds the new category, so that a picker can show it at once. */
export async function createCustomerCategory(payload: { name: string }) {
  const created = await payloadOf(api.post<CustomerCategory>("/customer-categories", payload))
  await refresh(CATEGORIES_KEY)
  return created
}
