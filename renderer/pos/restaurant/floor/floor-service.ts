/*
 * Sends the reads and writes of the floor over HTTP. The two reads go through payloadOf and are
 * typed as lists, while the writes hand back the api call's own promise. A caller thus learns
 * whether a write failed, but has to read the lists again to see what it changed.
 */
import type {
  RestaurantTable,
  Salon,
  SalonPayload,
  TablePayload,
  TableScope,
} from "../../../../common/sales/restaurant.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"

/**
 * Creating posts to this path itself; attaching and detaching put a table's id and a verb behind
 * it, as in /salons/2/tables/19/attach.
 */
const tablesOf = (salonId: number) => `/salons/${salonId}/tables`

export const getSalons = () => payloadOf(api.get<Salon[]>("/salons"))
export const getRestaurantTables = (scope: TableScope) =>
  payloadOf(api.get<RestaurantTable[]>("/restaurant-tables", { params: { scope } }))

export const createSalon = (payload: SalonPayload) => api.post("/salons", payload)
export const updateSalon = (id: number, payload: SalonPayload) => api.put(`/salons/${id}`, payload)
/** Its own tables go with it; those that were only attached become loose. */
export const archiveSalon = (id: number) => api.put(`/salons/${id}/archive`)
export const createSalonTable = (salonId: number, payload: TablePayload) =>
  api.post(tablesOf(salonId), payload)
export const attachTableToSalon = (salonId: number, tableId: number) =>
  api.post(`${tablesOf(salonId)}/${tableId}/attach`)
export const detachTableFromSalon = (salonId: number, tableId: number) =>
  api.post(`${tablesOf(salonId)}/${tableId}/detach`)

export const createRestaurantTable = (payload: TablePayload) => api.post("/restaurant-tables", payload)
export const updateRestaurantTable = (id: number, payload: TablePayload) =>
  api.put(`/restaurant-tables/${id}`, payload)
export const archiveRestaurantTable = (id: number) => api.put(`/restaurant-tables/${id}/archive`)
