import type { AreaRoutes } from "./area-routes.ts"

const areas = import.meta.glob<{ routes: AreaRoutes }>("../../*/routes.tsx", { eager: true })

/** Every screen of every area. */
export const screens: AreaRoutes = Object.assign({}, ...Object.values(areas).map(({ routes }) => routes))

/** Whether there is a screen to show; a control that leads nowhere stays out of sight. */
export const hasScreen = (path: string) => Object.hasOwn(screens, path)
