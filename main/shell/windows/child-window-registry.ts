import type { AppWindow } from "../../../platform/windows/window.ts"

const children = new Set<AppWindow>()

/** Tills and detached views live no longer than the dashboard that they came from. */
export function registerChildWindow(window: AppWindow): AppWindow {
  children.add(window)
  return window.once("closed", () => children.delete(window))
}

export async function closeAllChildWindows(): Promise<void> {
  await Promise.all([...children].map((window) => window.close()))
}
