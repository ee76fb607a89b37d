import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {}
