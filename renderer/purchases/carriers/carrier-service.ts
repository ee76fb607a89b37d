import type {
  Carrier,
  CarrierContact,
  CarrierDetail,
  CarrierPaymentInput,
  CarrierPaymentResult,
  CarriersAnalytic,
} from "../../../common/purchasing/carriers.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

export const CARRIER_QUERY_KEYS = {
  carriers: ["carriers"] as const,
  carrier: (id: number) => ["carrier", id] as const,
  analytics: ["carriers-analytics"] as const,
  /** Without a carrier, the beginning of every carrier's key. */
  payments: (carrierId?: number) => ["carrier-payments", ...(carrierId ? [carrierId] : [])] as const,
}

export const getCarriers = () => payloadOf(api.get<Carrier[]>("/carriers"))

export const getCarrierById = (id: number) => payloadOf(api.get<CarrierDetail>(`/carriers/${id}`))

export const getCarriersAnalytic = () => payloadOf(api.get<CarriersAnalytic>("/carriers/analytics"))

export const saveCarrier = (carrier: CarrierContact, id?: number) =>
  payloadOf(id ? api.put<Carrier>(`/carriers/${id}`, carrier) : api.post<Carrier>("/carriers", carrier))

export const archiveCarrier = (id: number) =>
  payloadOf(api.put<{ archived: true }>(`/carriers/${id}/archive`))

export const registerCarrierPayment = (payment: CarrierPaymentInput) =>
  payloadOf(api.post<CarrierPaymentResult>("/carrier-payments", payment))
