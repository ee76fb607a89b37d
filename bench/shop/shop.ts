import type { ShopProduct } from "./catalogue.ts"
import type { Seller, ShopCustomer } from "./people.ts"

/** What a filled shop has, for whoever sells in it. */
export interface Shop {
  owner: Seller
  cashiers: Seller[]
  /** Of the cashiers, and of the owner unless there was one already. */
  password: string
  /** The best sellers first. */
  products: ShopProduct[]
  customers: ShopCustomer[]
  banks: { id: number; name: string }[]
  walletId: number
}
