import { closeAllChildWindows } from "../windows/child-window-registry.ts"
import {
  createCloudAuthWindow,
  createDashboardWindow,
  createLoginWindow,
  createSetupWindow,
  createSignUpWindow,
} from "../windows/main-windows.ts"
import { closeAllWindows, runAuthWindowTransition } from "../windows/window-swap.ts"
import type { EntryShell } from "./entry-flow.ts"
import { runServicesOf } from "./mode-services.ts"
import { applyServerMode } from "./mode-switches.ts"

/** The desktop as the way in and out of the application sees it. */
export const entryShell: EntryShell = {
  runAuthWindowTransition,
  closeAllWindows,
  closeAllChildWindows,
  createLoginWindow,
  createDashboardWindow,
  createSetupWindow,
  createSignUpWindow,
  createCloudAuthWindow,
  applyServerMode,
  runServicesOf,
}
