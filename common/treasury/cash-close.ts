/** A place that money can be sent to; "user" is that user's cash register, named by the user's id. */
export interface TransferTarget {
  destinationType: "user" | "wallet" | "bank"
  destinationId: number
}

export interface TransferDestination {
  id: number
  name: string
  balance: number
  type: TransferTarget["destinationType"]
  /** Sent by the cloud service only: "main" is an account of the main business, offered to its branches. */
  scope?: "self" | "main"
  company_name?: string
}

/** What `GET /pos-data/transfer-destinations` answers. */
export interface CashDestinations {
  destinations: Record<"users" | "wallets" | "banks", TransferDestination[]>
}

export const REGISTER_CHANGED =
  "El saldo de la caja cambió mientras la contabas: revísalo y confirma de nuevo."

/** The balance that was on screen when somebody counted a drawer. */
export interface SeenBalance {
  /**
   * If the balance has changed since, the count is refused. Earlier tills send none, nor does anybody to the cloud
   * service.
   */
  seen_balance?: number | null
}

export const BASE_CHANGED =
  "El fondo fijo de la caja cambió mientras la cerrabas: revisa cuánto se mueve y confirma de nuevo."

/** A reconciled close takes what was counted and leaves the base in the drawer; a simple one only moves cash. */
export type CloseCashBody = SeenBalance &
  (
    | ({
        reconcile: true
        counted_amount: number
        /** The base that was on screen, as `seen_balance`: it decides how much is handed over. */
        seen_base?: number | null
      } & TransferTarget)
    | ({
        reconcile?: false
        amount_to_transfer: number
        /**
         * What was counted besides and stays in a drawer without a base: the difference of both to the balance is booked.
         * Who doesn't know of it only moves the amount.
         */
        kept_amount?: number
        seen_base?: number | null
      } & Partial<TransferTarget>)
  )

export interface CloseCashResult {
  message: string
  moved_amount: number
  /** Counted minus expected. */
  difference: number
  new_balance: number
}

export interface CashSummary {
  balance: number
  base_amount: number
  /** What lies above the base. */
  available_to_move: number
}
