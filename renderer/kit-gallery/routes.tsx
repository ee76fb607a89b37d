import type { AreaRoutes } from "../shell/routing/area-routes.ts"

/** Every widget in every state, for development only. */
export const routes: AreaRoutes = import.meta.env.DEV
  ? { "/kit": () => import("./kit-gallery.tsx").then((screens) => screens.KitGallery) }
  : {}
