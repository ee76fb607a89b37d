import { keepPreviousData, useQuery } from "@tanstack/react-query"
import type {
  DeliveryBody,
  DeliveryCompanyBody,
  DeliveryCompanyView,
  DeliveryPrefill,
  DeliveryView,
} from "../../../common/treasury/deliveries.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"
import { refresh } from "../../shell/operations/refresh.ts"

const COMPANIES = ["delivery-companies"] as const
/** Also what the ticket viewer shows of a delivery. */
const DELIVERIES = ["deliveries"] as const

/** By name; the active ones unless the others are asked for. */
export function useDeliveryCompanies({ search = "", includeArchived = false } = {}) {
  const params = { search: search || undefined, include_archived: includeArchived || undefined }
  return useQuery({
    queryKey: [...COMPANIES, params],
    queryFn: () => payloadOf(api.get<DeliveryCompanyView[]>("/delivery-companies", { params })),
    placeholderData: keepPreviousData,
    // A new entry window must not offer a company that was archived since.
    meta: { inSnapshot: false },
  })
}

export const getDeliveryCompany = (id: number) =>
  payloadOf(api.get<DeliveryCompanyView>(`/delivery-companies/${id}`))

export async function saveDeliveryCompany(payload: DeliveryCompanyBody, id: number | null) {
  const saved = await payloadOf(
    id
      ? api.put<DeliveryCompanyView>(`/delivery-companies/${id}`, payload)
      : api.post<DeliveryCompanyView>("/delivery-companies", payload),
  )
  await refresh(COMPANIES)
  return saved
}

/** A refusal means that somebody else was first, so the list is read again then too. */
export const setDeliveryCompanyArchived = (id: number, archived: boolean) =>
  api
    .put(`/delivery-companies/${id}/${archived ? "archive" : "unarchive"}`)
    .finally(() => void refresh(COMPANIES))

/** An empty text does not filter. */
export const NO_FILTERS = { search: "", companyId: "", paymentMethod: "", dateFrom: "", dateTo: "" }
export type DeliveryFilters = typeof NO_FILTERS

/** Newest first, and the voided too, so that every void can be traced. */
export function useDeliveries({ search, companyId, paymentMethod, dateFrom, dateTo }: DeliveryFilters) {
  const params = {
    search: search || undefined,
    company_id: companyId || undefined,
    payment_method: paymentMethod || undefined,
    // The server takes an end only together with a start.
    date_from: dateFrom || (dateTo ? "1970-01-01" : undefined),
    date_to: dateTo || undefined,
    include_archived: true,
  }
  return useQuery({
    ...UNPAGED,
    queryKey: [...DELIVERIES, "history", params],
    queryFn: ({ signal }) => payloadOf(api.get<DeliveryView[]>("/deliveries", { params, signal })),
    placeholderData: keepPreviousData,
  })
}

export const getDeliveryPrefill = (invoiceId: number) =>
  payloadOf(api.get<DeliveryPrefill>(`/deliveries/prefill/${invoiceId}`))

/** A failure may be only a lost reply: the till's cash then shows that the courier was paid. */
export const createDelivery = (body: DeliveryBody) =>
  api.post("/deliveries", body).finally(() => void refresh("money", DELIVERIES))

export const archiveDelivery = (id: number) =>
  api.put(`/deliveries/${id}/archive`).finally(() => void refresh("money", DELIVERIES))
