import { useQuery } from "@tanstack/react-query"
import type {
  Carrier,
  CarrierContact,
  CarrierPaymentInput,
  CarrierPaymentResult,
  CarriersAnalytic,
  DetailedCarrier,
} from "../../../common/purchasing/carriers.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { madeFor } from "../../shell/http/made-for.ts"
import { refresh } from "../../shell/operations/refresh.ts"

export const CARRIER_QUERY_KEYS = {
  carriers: ["carriers"] as const,
  carrier: (id: number) => ["carrier", id] as const,
  analytics: ["carriers-analytics"] as const,
  /** Without a carrier, the beginning of every carrier's key. */
  payments: (carrierId?: number) => ["carrier-payments", ...(carrierId ? [carrierId] : [])] as const,
}

const getCarriers = () => payloadOf(api.get<Carrier[]>("/carriers"))

export const getCarrierById = (id: number) => payloadOf(api.get<DetailedCarrier>(`/carriers/${id}`))

export const getCarriersAnalytic = () => payloadOf(api.get<CarriersAnalytic>("/carriers/analytics"))

/** Those that are not archived, newest first. */
export const useCarriers = () =>
  useQuery({ queryKey: CARRIER_QUERY_KEYS.carriers, queryFn: getCarriers, meta: { inSnapshot: false } })

const refreshCarriers = () => refresh(CARRIER_QUERY_KEYS.carriers, CARRIER_QUERY_KEYS.analytics, ["carrier"])

/** Creates the carrier, or changes the stored one. */
export async function saveCarrier(carrier: CarrierContact, stored?: Carrier) {
  const saved = await payloadOf<Carrier>(
    stored
      ? api.put(`/carriers/${stored.id}`, { ...carrier, ...madeFor(stored) })
      : api.post("/carriers", carrier),
  )
  refreshCarriers()
  return saved
}

export async function archiveCarrier(id: number) {
  await api.put(`/carriers/${id}/archive`)
  refreshCarriers()
}

export const registerCarrierPayment = (payment: CarrierPaymentInput, paidBefore: number) =>
  payloadOf(
    api.post<CarrierPaymentResult>("/carrier-payments", payment, {
      keyInBody: true,
      paidBefore: `${payment.carrier_credit_id}: ${paidBefore}`,
    }),
  )
