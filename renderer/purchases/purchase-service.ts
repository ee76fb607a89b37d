import { useQuery } from "@tanstack/react-query"
import { useState } from "react"
import type { DayText } from "../../common/business-day.ts"
import type {
  BulkPurchasePaymentsPayload,
  PurchaseArchivePayload,
  PurchaseCreatePayload,
  PurchasePaymentPayload,
  PurchaseReceivePayload,
  PurchaseUpdatePayload,
} from "../../common/purchasing/purchase-requests.ts"
import type { BulkPurchasePaymentsResult, PurchaseView } from "../../common/purchasing/purchases.ts"
import { api, payloadOf } from "../shell/http/api.ts"

export const PURCHASES_QUERY_KEYS = {
  list: (showAll: boolean) => ["purchases", "list", { showAll }] as const,
  byId: (id: number) => ["purchases", "detail", id] as const,
  /** What one supplier is still owed or has yet to deliver. */
  openOf: (supplierId: number) => ["purchases", "open", supplierId] as const,
  lastCosts: ["last-purchase-costs"] as const,
}

/** Newest first, without lines and payments; without `showAll` only those with something left to pay. */
export const getPurchases = ({ showAll = false } = {}) =>
  payloadOf(api.get<PurchaseView[]>("/purchases", { params: { showAll: showAll || null } }))

/** Newest first, without lines, payments and credits. */
export const getPurchasesBySupplier = (supplierId: number) =>
  payloadOf(api.get<PurchaseView[]>(`/purchases/by-supplier/${supplierId}`))

export const getPurchaseById = (id: number) => payloadOf(api.get<PurchaseView>(`/purchases/${id}`))

/** Of each product's latest purchase. Only the cloud service knows them. */
export const getLastPurchaseCosts = () => payloadOf(api.get<unknown>("/purchases/last-costs"))

export const createPurchase = (payload: PurchaseCreatePayload) =>
  payloadOf(api.post<PurchaseView>("/purchases", payload, { keyInBody: true }))

export const updatePurchase = (id: number, payload: PurchaseUpdatePayload) =>
  payloadOf(api.put<PurchaseView>(`/purchases/${id}`, payload, { keyInBody: true }))

/** Without lines, the server changes the freight and nothing else. */
export const updatePurchaseTransport = (
  id: number,
  payload: Pick<PurchaseUpdatePayload, "carrier_id" | "transport_cost" | "total_kilos" | "made_for">,
) => payloadOf(api.put<PurchaseView>(`/purchases/${id}`, payload))

/** Only the cloud service keeps payment terms; null removes this one. */
export const updatePurchasePaymentDue = (id: number, payment_due_date: DayText | null) =>
  payloadOf(api.patch<PurchaseView>(`/purchases/${id}/payment-due`, { payment_due_date }))

/** The warnings name the presentations that kept their old cost; there are none when all followed. */
export const receivePurchaseWithWarnings = async (id: number, payload: PurchaseReceivePayload) => {
  const { data } = await api.put<PurchaseView>(`/purchases/${id}/receive`, payload, { keyInBody: true })
  return { purchase: data.payload, warnings: data.warnings }
}

export const addPurchasePayment = ({ id, credit }: PurchaseView, payload: PurchasePaymentPayload) =>
  payloadOf(
    api.post<PurchaseView>(`/purchases/${id}/payments`, payload, {
      keyInBody: true,
      paidBefore: credit?.paid_amount ?? 0,
    }),
  )

/** All of them, or none. */
export const addBulkPurchasePayments = (
  purchases: readonly PurchaseView[],
  payload: BulkPurchasePaymentsPayload,
) => {
  const paidBefore = purchases.map(({ id, credit }) => `${id}: ${credit?.paid_amount}`).join()
  return payloadOf(
    api.post<BulkPurchasePaymentsResult>("/purchases/bulk-payments", payload, {
      keyInBody: true,
      paidBefore,
    }),
  )
}

export const archivePurchase = (id: number, payload: PurchaseArchivePayload) =>
  payloadOf(api.put<PurchaseView>(`/purchases/${id}/archive`, payload, { keyInBody: true }))

/** One purchase as it is stored now: what was read before the asking screen opened never counts. */
export function usePurchaseById(id: number | null) {
  const [openedAt] = useState(Date.now)
  const { data, dataUpdatedAt, error, refetch } = useQuery({
    queryKey: PURCHASES_QUERY_KEYS.byId(id ?? 0),
    queryFn: () => getPurchaseById(id!),
    enabled: id !== null,
    staleTime: 0,
    meta: { inSnapshot: false },
  })
  const isCurrent = dataUpdatedAt >= openedAt
  return { data: isCurrent ? data : undefined, error: isCurrent ? null : error, refetch }
}
