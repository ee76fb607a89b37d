import type { ComponentType } from "react"

/**
 * What each `renderer/<area>/routes.tsx` exports as `routes`: the whole path of a screen and how to load it,
 *
 *   "/dashboard/inventory": () => import("./inventory.tsx").then((screens) => screens.Inventory),
 *
 * A screen's code is loaded when its window shows it. Pages under "/dashboard" are drawn inside the dashboard's
 * frame, and an entry of the navigation appears as soon as its page stands in one of these tables.
 */
export type AreaRoutes = Record<`/${string}`, () => Promise<ComponentType>>

/**
 * What it may export as `hosts`: components that the dashboard's frame keeps mounted beside every page, such as
 * the one that takes a view back from its window. They are loaded once the frame stands.
 */
export type AreaHosts = (() => Promise<ComponentType>)[]
