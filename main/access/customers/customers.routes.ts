/*
 * Maps the customer endpoints to the functions that do the work, taking the id from the path and
 * handing bodies and queries on unparsed. Reading asks only for a signed-in user, while changes
 * need one of the rights named on the route.
 */
import { pathId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { getCustomerAnalytics, getCustomerSalesChart } from "./customer-analytics.ts"
import { getCustomerProductHistory, getCustomerSalesHistory } from "./customer-histories.ts"
import {
  createCustomer,
  getCustomer,
  listAdvances,
  listCustomers,
  receiveAdvance,
  setCustomerArchived,
  updateCustomer,
} from "./customers.ts"

/** The till adds customers too. */
const CUSTOMER_CHANGES = ["canAccessCustomers", "canAccessPOS"] as const

/**
 * The path /customers/analytics also fits the pattern "/:id", so the two entries must not be
 * confused when routes are added or moved. Archived customers are listed only when
 * include_archived is exactly the text "true"; "1" or an absent value leaves them out.
 */
export const customers = resource("/customers", {
  "GET /analytics": { access: "signed-in", run: getCustomerAnalytics },
  "GET /:id/sales-history": {
    access: "signed-in",
    run: (request) => getCustomerSalesHistory(pathId(request)),
  },
  "GET /:id/sales-chart": {
    access: "signed-in",
    run: (request) => getCustomerSalesChart(pathId(request), request.query),
  },
  "GET /:id/product-history": {
    access: "signed-in",
    run: (request) => getCustomerProductHistory(pathId(request)),
  },
  "GET /:id": { access: "signed-in", run: (request) => getCustomer(pathId(request)) },
  "GET /": { access: "signed-in", run: ({ query }) => listCustomers(query.include_archived === "true") },
  "POST /": { access: CUSTOMER_CHANGES, status: 201, run: ({ body }) => createCustomer(body) },
  "PUT /:id": { access: CUSTOMER_CHANGES, run: (request) => updateCustomer(pathId(request), request.body) },
  "PATCH /:id/archive": {
    access: CUSTOMER_CHANGES,
    run: (request) => setCustomerArchived(pathId(request), request.body),
  },
  "POST /:id/advances": {
    access: "canAccessCustomers",
    status: 201,
    // Receiving an advance asks for the customers right alone: the till right, enough to create or
    // archive a customer, doesn't open this route.
    run: (request) => receiveAdvance(pathId(request), request.body),
  },
  "GET /:id/advances": { access: "signed-in", run: (request) => listAdvances(pathId(request)) },
})
