import { drawMenu, menuStyle } from "./application-menu-page.ts"
import { type AppWindow, onWindowCreated } from "./window.ts"

export interface Menu {
  label: string
  /** `keys` only tells of a shortcut that works anyway. */
  items: { label: string; keys?: string; click(window: AppWindow): unknown }[]
}

/**
 * Gives every window from now on a menu. The browser's windows have no menu bar, so it is drawn over the page and
 * stays hidden until Alt is tapped.
 */
export function setApplicationMenu(menus: Menu[]): void {
  const script = `(${drawMenu})(${JSON.stringify(menus)}, ${JSON.stringify(menuStyle)})`
  onWindowCreated((window) => {
    // Once only: a page that reloads starts without it.
    window.on("menu-key", () => window.runInShellWorld(script)())
    window.on("menu-chosen", (menu, item) => menus[menu]?.items[item]?.click(window))
  })
}
