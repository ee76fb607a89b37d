/*
 * Serves the acting user's register over REST: its balance, its logs and an adjustment to a target
 * balance, each handed to the service.
 */
import { resource } from "../service-access/resource.ts"
import {
  adjustCurrentUserCashRegister,
  getCashRegisterBalance,
  getCashRegisterLogs,
} from "./cash-register.ts"

/**
 * "20" gives 20; "0", "2.5", "abc" or a missing value gives undefined, which leaves the limit to
 * the service.
 */
const wholeNumber = (value: unknown): number | undefined => {
  const number = Number(value)
  return Number.isInteger(number) && number > 0 ? number : undefined
}

/** The acting user's own register. */
export const cashRegister = resource("/cash-register", {
  "GET /balance": {
    access: "signed-in",
    run: async () => {
      const { balance, baseAmount, updatedAt } = await getCashRegisterBalance()
      return { balance, baseAmount, updatedAt }
    },
  },
  "GET /logs": {
    access: "signed-in",
    run: ({ query }) => getCashRegisterLogs(wholeNumber(query.limit)),
  },
  "POST /adjust": {
    // Employees are told why, in the words of the service.
    access: "signed-in",
    run: ({ body }) => adjustCurrentUserCashRegister(body.target_balance, body.reason),
  },
})
