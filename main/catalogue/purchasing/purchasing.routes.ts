/*
 * Ties the REST paths of suppliers, carriers, freight payments and purchases to the functions that
 * do the work. Each route says who may call it and takes the id, query or body out of the request;
 * the functions receive the body as it was sent. Suppliers, carriers and purchases can be read by
 * whoever is signed in, while writing asks for a right. A change to a single purchase is awaited
 * first and the purchase is then read afresh, so that the answer shows what was stored.
 */
import { pathId } from "../../service-access/rest/request-values.ts"
import { type Route, resource, WithWarnings } from "../../service-access/rest/resource.ts"
import { listCarrierPayments, processCarrierPayment } from "./carrier-payments.ts"
import {
  archiveCarrier,
  createCarrier,
  getCarrierAnalytics,
  getCarrierDetail,
  listCarriers,
  updateCarrier,
} from "./carriers.ts"
import { archivePurchase } from "./purchases/archive.ts"
import { createPurchase } from "./purchases/creation.ts"
import { editPurchase } from "./purchases/edit.ts"
import { processBulkPayments, processPurchasePayment } from "./purchases/payments.ts"
import { receivePurchase } from "./purchases/receipt.ts"
import { getPurchase, listPurchases, listSupplierPurchases, loadFullPurchase } from "./purchases/views.ts"
import {
  archiveSupplier,
  createSupplier,
  getSupplier,
  getSupplierAnalytics,
  listSuppliers,
  updateSupplier,
} from "./suppliers.ts"

/**
 * Archiving is a PUT because the row stays: it only sets a flag, after which the other routes here
 * no longer find the supplier.
 */
export const suppliers = resource("/suppliers", {
  "GET /": { access: "signed-in", run: listSuppliers },
  "GET /analytics": { access: "signed-in", run: getSupplierAnalytics },
  "GET /:id": { access: "signed-in", run: (request) => getSupplier(pathId(request)) },
  "POST /": { access: "canAccessSuppliers", status: 201, run: ({ body }) => createSupplier(body) },
  "PUT /:id": {
    access: "canAccessSuppliers",
    run: (request) => updateSupplier(pathId(request), request.body),
  },
  "PUT /:id/archive": { access: "canAccessSuppliers", run: (request) => archiveSupplier(pathId(request)) },
})

export const carriers = resource("/carriers", {
  "GET /": { access: "signed-in", run: listCarriers },
  "GET /analytics": { access: "signed-in", run: getCarrierAnalytics },
  "GET /:id": { access: "signed-in", run: (request) => getCarrierDetail(pathId(request)) },
  "POST /": { access: "canAccessCarriers", status: 201, run: ({ body }) => createCarrier(body) },
  "PUT /:id": { access: "canAccessCarriers", run: (request) => updateCarrier(pathId(request), request.body) },
  "PUT /:id/archive": { access: "canAccessCarriers", run: (request) => archiveCarrier(pathId(request)) },
})

/** Freight is paid on the carriers' page and in the viewer of a purchase. */
const FREIGHT = ["canAccessCarriers", "canAccessPurchase"] as const

export const carrierPayments = resource("/carrier-payments", {
  "GET /": { access: FREIGHT, run: ({ query }) => listCarrierPayments(query) },
  "POST /": { access: FREIGHT, status: 201, run: ({ body }) => processCarrierPayment(body) },
})

/** A change to one purchase, which answers that purchase as it stands after the commit. */
const changing = (change: (id: number, body: unknown) => Promise<void>): Route => ({
  access: "canAccessPurchase",
  // The order matters: `loadFullPurchase` reads in a transaction of its own and would show the old
  // state if the change were not finished. It is used instead of `getPurchase` because archiving
  // also passes through here, and `getPurchase` would answer a successful archive with "not
  // found".
  run: async (request) => {
    await change(pathId(request), request.body)
    return loadFullPurchase(pathId(request))
  },
})

/**
 * `showAll` counts only as the exact text "true". Without it, or with "1", the list holds just the
 * purchases that still have a balance.
 */
export const purchases = resource("/purchases", {
  "GET /": { access: "signed-in", run: ({ query }) => listPurchases({ showAll: query.showAll === "true" }) },
  "GET /by-supplier/:id": { access: "signed-in", run: (request) => listSupplierPurchases(pathId(request)) },
  "GET /:id": { access: "signed-in", run: (request) => getPurchase(pathId(request)) },
  "POST /": {
    access: "canAccessPurchase",
    status: 201,
    // `createPurchase` resolves to the new id, which is all that the reading needs.
    run: async ({ body }) => loadFullPurchase(await createPurchase(body)),
  },
  "POST /bulk-payments": {
    access: "canAccessPurchase",
    status: 201,
    // There is no id in the path and so no single purchase to read back; the caller gets what
    // `processBulkPayments` returns.
    run: ({ body }) => processBulkPayments(body),
  },
  "PUT /:id": changing(editPurchase),
  "PUT /:id/receive": {
    access: "canAccessPurchase",
    // This does not go through `changing`, which would drop the list that `receivePurchase`
    // returns.
    run: async (request) => {
      const skipped_children = await receivePurchase(pathId(request), request.body)
      const purchase = await loadFullPurchase(pathId(request))
      // The plain purchase is the usual answer. It is wrapped only when at least one child was
      // skipped, so an empty list adds no warning.
      return skipped_children.length > 0 ? new WithWarnings(purchase, { skipped_children }) : purchase
    },
  },
  "POST /:id/payments": { ...changing(processPurchasePayment), status: 201 },
  "PUT /:id/archive": changing(archivePurchase),
})
