// A restaurant's floor and its orders in preparation: only the cloud service keeps them.

export interface Salon {
  id: number
  name: string
  table_count: number
}

export interface RestaurantTable {
  id: number
  name: string
  seats: number
  /** Null for a loose table. */
  salon_id: number | null
  /** Made inside its salon, and part of it for good. A record without the field counts as such. */
  owned_by_salon?: boolean
  /** Occupied while the order that was sent to it waits to be charged. */
  status: "free" | "occupied"
}

export type TableScope = "all" | "loose"

export interface SalonPayload {
  name: string
}

export interface TablePayload {
  name: string
  seats: number
}

/** The table that an order is sent to. */
export interface OrderContext {
  tableId: number
  tableName: string
  /** Both null for a loose table. */
  salonId: number | null
  salonName: string | null
}

/** What an order carries of its table; without one it carries neither field. An edit that names one moves the order there. */
export interface OrderTableFields {
  table_id?: number
  salon_id?: number | null
}

/** An order as the kitchen sees it. */
export interface Comanda {
  id: number
  ticketNumber: string
  salonName: string | null
  tableName: string | null
  customerName: string
  /** ISO text in UTC. */
  createdAt: string
  lines: { name: string; quantity: number; note?: string | null }[]
}
