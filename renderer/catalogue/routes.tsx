/*
 * Maps the catalogue's paths to functions that import a screen's module only when they are called.
 */
import type { AreaRoutes } from "../shell/routing/area-routes.ts"

/**
 * Both form windows come from this module; repeated imports share one evaluation of it.
 */
const formWindows = () => import("./forms/form-windows.tsx")

export const routes: AreaRoutes = {
  "/dashboard/inventory": () => import("./inventory/inventory.tsx").then((screens) => screens.Inventory),
  "/dashboard/packaging": () => import("./groupings/packagings.tsx").then((screens) => screens.Packaging),
  "/dashboard/categories": () => import("./groupings/categories.tsx").then((screens) => screens.Categories),
  "/product-form-window": () => formWindows().then((screens) => screens.ProductFormWindowPage),
  "/inventory-form-window": () => formWindows().then((screens) => screens.InventoryFormWindowPage),
}
