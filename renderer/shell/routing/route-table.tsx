/*
 * Builds the hash router from the collected screens. All routes pass the business mode gate; those
 * under the dashboard are also nested in its frame, each with its own error boundary, so a page
 * that fails leaves the frame standing.
 */
import { createHashRouter, type RouteObject } from "react-router"
import { BusinessModeGate } from "./business-mode-gate.tsx"
import { ScreenError } from "./screen-error.tsx"
import { screens } from "./screens.ts"

const isPage = (path: string) => path.startsWith("/dashboard")

/**
 * `load` runs when the route is first matched, not when the table is built.
 */
const routesOf = (belongs: (path: string) => boolean): RouteObject[] =>
  Object.entries(screens)
    .filter(([path]) => belongs(path))
    .map(([path, load]) => ({ path, lazy: async () => ({ Component: await load() }) }))

/** One table for each window: the back end opens a window on the path of its screen. */
export const dashboardRoutes = createHashRouter([
  {
    Component: BusinessModeGate,
    ErrorBoundary: ScreenError,
    // Draws nothing while the first screen's code is on its way.
    HydrateFallback: () => null,
    children: [
      ...routesOf((path) => !isPage(path)),
      {
        path: "/dashboard",
        lazy: async () => ({ Component: (await import("../frame/dashboard.tsx")).Dashboard }),
        children: routesOf(isPage).map((route) => ({ ...route, ErrorBoundary: ScreenError })),
      },
    ],
  },
])
