/*
 * Maps the REST paths of couriers' companies and of deliveries to the functions that carry them
 * out. Reads ask only for a signed-in user, while changes name the rights they need. Bodies and
 * queries are handed on as they came, since checking them is left to the functions called; ids in
 * the path go through pathId first.
 */
import { pathId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { archiveDelivery, createDelivery } from "./deliveries.ts"
import {
  createDeliveryCompany,
  getDeliveryCompany,
  listDeliveryCompanies,
  setDeliveryCompanyArchived,
  updateDeliveryCompany,
} from "./delivery-companies.ts"
import { getDelivery, getDeliveryByInvoice, getDeliveryPrefill, listDeliveries } from "./delivery-reads.ts"

/** Offered with a delivery after a sale, and on the page beside the expenses. */
const CHANGES = ["canAccessPOS", "canAccessExpenses"] as const

/**
 * Archiving and unarchiving share one function and differ only in the state they ask for.
 */
export const deliveryCompanies = resource("/delivery-companies", {
  "GET /": { access: "signed-in", run: ({ query }) => listDeliveryCompanies(query) },
  "GET /:id": { access: "signed-in", run: (request) => getDeliveryCompany(pathId(request)) },
  "POST /": { access: CHANGES, status: 201, run: ({ body }) => createDeliveryCompany(body) },
  "PUT /:id": { access: CHANGES, run: (request) => updateDeliveryCompany(pathId(request), request.body) },
  "PUT /:id/archive": {
    access: CHANGES,
    run: (request) => setDeliveryCompanyArchived(pathId(request), true),
  },
  "PUT /:id/unarchive": {
    access: CHANGES,
    run: (request) => setDeliveryCompanyArchived(pathId(request), false),
  },
})

/**
 * The id in the prefill and by-invoice paths is that of a sale, not of a delivery. There is no way
 * back from archiving here, unlike for companies, because voiding a delivery also returns its
 * money.
 */
export const deliveries = resource("/deliveries", {
  "GET /": { access: "signed-in", run: ({ query }) => listDeliveries(query) },
  "GET /prefill/:id": { access: "signed-in", run: (request) => getDeliveryPrefill(pathId(request)) },
  "GET /by-invoice/:id": { access: "signed-in", run: (request) => getDeliveryByInvoice(pathId(request)) },
  "GET /:id": { access: "signed-in", run: (request) => getDelivery(pathId(request)) },
  "POST /": {
    // Offered after a payment too.
    access: ["canAccessExpenses", "canViewAllSales"],
    status: 201,
    run: ({ body }) => createDelivery(body),
  },
  "PUT /:id/archive": { access: "canAccessExpenses", run: (request) => archiveDelivery(pathId(request)) },
})
