import type { EntryShell } from "../access/entry-flow.ts"
import {
  createCloudAuthWindow,
  createDashboardWindow,
  createLoginWindow,
  createSetupWindow,
  createSignUpWindow,
} from "./main-windows.ts"
import { runServicesOf } from "./mode-services.ts"
import { applyServerMode } from "./mode-switches.ts"
import { closeAllWindows, runAuthWindowTransition } from "./window-swap.ts"

/** The desktop as the way in and out of the application sees it. */
export const entryShell: EntryShell = {
  runAuthWindowTransition,
  closeAllWindows,
  createLoginWindow,
  createDashboardWindow,
  createSetupWindow,
  createSignUpWindow,
  createCloudAuthWindow,
  applyServerMode,
  runServicesOf,
}
