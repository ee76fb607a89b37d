/** Codes of refusals that a window or a till answers with more than the message. */
export const DUPLICATE_OPERATION = "DUPLICATE_OPERATION"
/** The message that goes with it. */
export const REPEAT_REFUSED = "Esta operación ya fue procesada anteriormente"
export const INSUFFICIENT_STOCK = "INSUFFICIENT_STOCK"
export const INSUFFICIENT_ADVANCE = "INSUFFICIENT_ADVANCE"
/** Somebody has changed the ticket since it was opened for this edit; the till can open it again. */
export const TICKET_CHANGED = "TICKET_CHANGED"
/** Somebody has changed the purchase since it was opened for this edit; its editor can load it again. */
export const PURCHASE_CHANGED = "PURCHASE_CHANGED"
/** Somebody has saved the record since its form read it; the form reads it again. */
export const RECORD_CHANGED = "RECORD_CHANGED"
/** A sale below the minimum margin; an owner may authorise it. */
export const MINIMUM_MARGIN = "MINIMUM_MARGIN"
export const LOAN_OFFLINE_UNSUPPORTED = "LOAN_OFFLINE_UNSUPPORTED"
/** The register or bank no longer holds what a reversal would take out of it. */
export const INSUFFICIENT_FUNDS = "INSUFFICIENT_FUNDS"
/** The token is good, but its employee was archived or lost the sign-in. */
export const OUT_OF_SERVICE = "OUT_OF_SERVICE"
/** The shop is on its way to the cloud service: what is done here now would not arrive there. */
export const SHOP_MOVES = "SHOP_MOVES"
/** The server has another shop's books by now. A sale that a till kept for the earlier books waits for them. */
export const OTHER_BOOKS = "OTHER_BOOKS"
/** A message in place of a code: no more windows of that kind may be open, and the user has been told so. */
export const MAX_WINDOWS_REACHED = "Max windows reached"
/** No answer came to a change, which may have been done all the same. */
export const NO_ANSWER = "NO_ANSWER"
/** The message that goes with it, and with a read that nobody answered. */
export const SERVER_AWAY = "Servidor no disponible. Verifica la conexión."
/** Tells a person that a second press did nothing, since the first had been done. Its code is `DUPLICATE_OPERATION`. */
export const REPEAT_SKIPPED = "Ya estaba registrado: no se registró otra vez"
