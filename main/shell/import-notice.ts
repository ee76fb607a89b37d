import { showMessageBox } from "../../platform/windows/message-box.ts"
import type { AppWindow } from "../../platform/windows/window.ts"
import { getImportNotice, removeImportNotice } from "../integrations/legacy-import/import-notice.ts"

const READ = 0
const CLOSED = 1

/** The first windows of a start close by themselves: it is told in each until somebody has read it. */
export async function tellOfImport(window: AppWindow): Promise<void> {
  const message = getImportNotice()
  if (!message) return
  const buttons = ["Entendido"]
  const choice = await showMessageBox(
    { type: "info", title: "Importación", message, buttons, cancelId: CLOSED },
    window,
  )
  if (choice === READ) removeImportNotice()
}
