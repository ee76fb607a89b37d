import { ownersOnly } from "../../identity/rights.ts"
import { pathId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { listPaymentSources } from "../register/payment-sources.ts"
import { createExpense, listExpenses, voidExpense } from "./expenses.ts"

export const expenses = resource("/expenses", {
  "GET /": { access: "canAccessExpenses", run: ({ query }) => listExpenses(query) },
  "GET /payment-methods": { access: "signed-in", run: listPaymentSources },
  "POST /": {
    // The till offers an expense out of the drawer to whoever may collect.
    access: ({ body }) =>
      body.source_type === "cash_register" ? ["canAccessExpenses", "canViewAllSales"] : "canAccessExpenses",
    status: 201,
    run: ({ body }) => createExpense(body),
  },
  "POST /:id/void": {
    access: ownersOnly("Solo un administrador puede anular un gasto."),
    run: (request) => voidExpense(pathId(request)),
  },
})
