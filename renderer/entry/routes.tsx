import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/": () => import("./start-window.tsx").then((screens) => screens.StartWindow),
}
