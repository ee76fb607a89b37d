/*
 * Exposes the acting user's own register over REST: any signed-in user may read its balance and
 * log, while setting its base or correcting its balance goes through `requireRegisterAdjuster`.
 */
import { readCount } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { setOwnBase } from "../banks/own-base.ts"
import {
  adjustCurrentUserCashRegister,
  getCashRegisterBalance,
  getCashRegisterLogs,
  requireRegisterAdjuster,
} from "./cash-register.ts"

/** The acting user's own register. */
export const cashRegister = resource("/cash-register", {
  "GET /balance": {
    access: "signed-in",
    run: async () => {
      // A user without a register reads zeros, and asking creates none. The register's id is left
      // out of the answer.
      const { balance, baseAmount, updatedAt } = await getCashRegisterBalance()
      return { balance, baseAmount, updatedAt }
    },
  },
  "GET /logs": {
    access: "signed-in",
    run: ({ query }) => getCashRegisterLogs(readCount(query.limit)),
  },
  "PUT /base": { access: requireRegisterAdjuster, run: ({ body }) => setOwnBase(body) },
  "POST /adjust": {
    access: requireRegisterAdjuster,
    run: ({ body }) => adjustCurrentUserCashRegister(body.target_balance, body.reason, body.seen_balance),
  },
})
