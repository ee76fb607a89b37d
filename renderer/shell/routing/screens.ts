/*
 * Gathers what the `routes.tsx` of each area exports into single tables of screens, hosts and
 * settings tabs.
 */
import type { AreaHosts, AreaRoutes, AreaSettingsTabs } from "./area-routes.ts"

/**
 * Eager, so the tables are complete at once; the screens themselves stay behind their import
 * functions.
 */
const areas = import.meta.glob<{
  routes: AreaRoutes
  hosts?: AreaHosts
  settingsTabs?: AreaSettingsTabs
}>("../../*/routes.tsx", { eager: true })

/** Every screen of every area. */
export const screens: AreaRoutes = Object.assign({}, ...Object.values(areas).map(({ routes }) => routes))

export const hosts: AreaHosts = Object.values(areas).flatMap((area) => area.hosts ?? [])

/**
 * `Object.assign` skips the `undefined` of areas without tabs.
 */
export const settingsTabs: AreaSettingsTabs = Object.assign(
  {},
  ...Object.values(areas).map((area) => area.settingsTabs),
)
