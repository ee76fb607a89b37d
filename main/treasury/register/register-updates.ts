import { broadcast } from "../../service-access/bridge/channels.ts"

/** After the commit: the windows read their register again. */
export const notifyCashRegisterUpdate = () => broadcast("cash-register:updated")
