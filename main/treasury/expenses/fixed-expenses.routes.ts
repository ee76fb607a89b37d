import { pathId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import {
  archiveFixedExpense,
  createFixedExpense,
  listFixedExpenses,
  loadFixedExpense,
  updateFixedExpense,
} from "./fixed-expenses.ts"
import { listPayablePeriods, listPeriods, payPeriods } from "./period-payments.ts"

const CHANGES = "canAccessFixedExpenses"
/** The home page shows what is owed. */
const READS = [CHANGES, "canAccessDashboard"] as const

export const fixedExpenses = resource("/fixed-expenses", {
  "GET /": { access: READS, run: listFixedExpenses },
  "GET /:id": { access: READS, run: (request) => loadFixedExpense(pathId(request)) },
  "POST /": { access: CHANGES, status: 201, run: ({ body }) => createFixedExpense(body) },
  "PUT /:id": { access: CHANGES, run: (request) => updateFixedExpense(pathId(request), request.body) },
  "PUT /:id/archive": { access: CHANGES, run: (request) => archiveFixedExpense(pathId(request)) },
  "GET /:id/periods": {
    access: READS,
    run: async (request) => {
      const expense = await loadFixedExpense(pathId(request))
      return request.query.running === "true" ? listPayablePeriods(expense) : listPeriods(expense.id)
    },
  },
  "POST /:id/periods/pay": { access: CHANGES, run: (request) => payPeriods(pathId(request), request.body) },
})
