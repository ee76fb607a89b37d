import type { AreaHosts, AreaRoutes } from "./area-routes.ts"

const areas = import.meta.glob<{ routes: AreaRoutes; hosts?: AreaHosts }>("../../*/routes.tsx", {
  eager: true,
})

/** Every screen of every area. */
export const screens: AreaRoutes = Object.assign({}, ...Object.values(areas).map(({ routes }) => routes))

export const hosts: AreaHosts = Object.values(areas).flatMap((area) => area.hosts ?? [])

/** Whether there is a screen to show; a control that leads nowhere stays out of sight. */
export const hasScreen = (path: string) => Object.hasOwn(screens, path)
