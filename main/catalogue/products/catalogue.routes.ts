/*
 * Declares the REST routes of products, packagings and categories, each pairing an access rule
 * with the function that does the work. Handlers only unpack the request: ids go through pathId,
 * while bodies are passed on as they came, for the called function to check. Reading needs no more
 * than being signed in, and writing needs one of the named keys or, for the bulk import, a
 * privileged user. The offline channels call the inventory and packagings resources as well, so a
 * change of path or access here reaches them too.
 */
import { forbidden } from "../../../common/business-error.ts"
import { getCurrentUser, isPrivilegedUser } from "../../identity/acting-user.ts"
import { pathId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import {
  archiveCategory,
  createCategory,
  getCategory,
  listCategories,
  listCategoryProducts,
  renameCategory,
} from "./categories.ts"
import { importProducts } from "./import/product-import.ts"
import {
  archivePackaging,
  createPackaging,
  listPackagingProducts,
  listPackagings,
  updatePackaging,
} from "./packagings.ts"
import { archiveProducts, createQuickProduct, setShowInPos } from "./product-actions.ts"
import { duplicateProduct } from "./product-copies.ts"
import { getPriceComparison, getSalesHistory, getSupplierHistory } from "./product-insights.ts"
import { getProduct, listProducts } from "./product-reads.ts"
import { createProduct, updateProduct } from "./product-saves.ts"

/**
 * Handed to the bulk route uncalled, so the current user is read when access is checked and not
 * when the module loads. Throwing here gives the refusal its own message.
 */
function importRight(): "owner" {
  if (isPrivilegedUser(getCurrentUser())) return "owner"
  throw forbidden("Solo un administrador puede importar productos masivamente.")
}

/** The till, the forms and printing read the catalogue, so every signed-in user does. */
export const inventory = resource("/inventory", {
  "GET /": {
    access: "signed-in",
    // Only the exact text "true" adds archived products; "1", "TRUE" or a missing parameter leaves
    // them out.
    run: ({ query }) => listProducts({ includeArchived: query.include_archived === "true" }),
  },
  "POST /": { access: "canAccessInventory", status: 201, run: ({ body }) => createProduct(body) },
  "POST /quick": {
    access: ["canAccessInventory", "canAccessPurchase"],
    status: 201,
    // The purchase key is accepted here but not on POST /, so a user holding that key alone can
    // create products only by this route.
    run: ({ body }) => createQuickProduct(body),
  },
  "POST /bulk": { access: importRight, run: ({ body }) => importProducts(body.items) },
  "PUT /archive": { access: "canAccessInventory", run: ({ body }) => archiveProducts(body) },
  "PUT /show-in-pos": { access: "canAccessInventory", run: ({ body }) => setShowInPos(body) },
  "GET /:id": { access: "signed-in", run: (request) => getProduct(pathId(request)) },
  "PUT /:id": {
    access: "canAccessInventory",
    run: (request) => updateProduct(pathId(request), request.body),
  },
  "POST /:id/duplicate": {
    access: "canAccessInventory",
    status: 201,
    run: (request) => duplicateProduct(pathId(request)),
  },
  "GET /:id/sales-history": { access: "signed-in", run: (request) => getSalesHistory(pathId(request)) },
  "GET /:id/price-comparison": {
    access: "signed-in",
    run: (request) => getPriceComparison(pathId(request)),
  },
  "GET /:productId/supplier-history/:supplierId": {
    access: "signed-in",
    // This path has no :id, so each parameter has to be named to pathId.
    run: (request) => getSupplierHistory(pathId(request, "productId"), pathId(request, "supplierId")),
  },
})

// The product forms create packagings and categories from their pickers, and the purchase editor packagings.
const CHANGES_PACKAGINGS = ["canAccessPackaging", "canAccessInventory"] as const
/**
 * The purchase key is added for creating alone; renaming and archiving stay with
 * CHANGES_PACKAGINGS.
 */
const CREATES_PACKAGINGS = [...CHANGES_PACKAGINGS, "canAccessPurchase"] as const
const CHANGES_CATEGORIES = ["canAccessCategories", "canAccessInventory"] as const

export const packagings = resource("/packagings", {
  "GET /": { access: "signed-in", run: listPackagings },
  "POST /": { access: CREATES_PACKAGINGS, status: 201, run: ({ body }) => createPackaging(body) },
  "PUT /:id": {
    access: CHANGES_PACKAGINGS,
    run: (request) => updatePackaging(pathId(request), request.body),
  },
  "GET /:id/products": { access: "signed-in", run: (request) => listPackagingProducts(pathId(request)) },
  "PUT /:id/archive": { access: CHANGES_PACKAGINGS, run: (request) => archivePackaging(pathId(request)) },
})

/**
 * GET /:id and GET /:id/products also answer for archived categories, whereas PUT /:id and its
 * archive route treat them as not found.
 */
export const categories = resource("/categories", {
  "GET /": { access: "signed-in", run: listCategories },
  "POST /": { access: CHANGES_CATEGORIES, status: 201, run: ({ body }) => createCategory(body) },
  "GET /:id": { access: "signed-in", run: (request) => getCategory(pathId(request)) },
  "PUT /:id": {
    access: CHANGES_CATEGORIES,
    run: (request) => renameCategory(pathId(request), request.body),
  },
  "GET /:id/products": { access: "signed-in", run: (request) => listCategoryProducts(pathId(request)) },
  "PUT /:id/archive": { access: CHANGES_CATEGORIES, run: (request) => archiveCategory(pathId(request)) },
})
