import { quit } from "../../platform/lifecycle.ts"
import { type Menu, setApplicationMenu } from "../../platform/windows/application-menu.ts"
import type { AppWindow, EditCommand } from "../../platform/windows/window.ts"

const isMac = process.platform === "darwin"

const editing = (label: string, command: EditCommand, key: string) => ({
  label,
  keys: isMac ? `⌘${key}` : `Ctrl+${key}`,
  click: (window: AppWindow) => window.edit(command),
})

const STANDARD_MENUS: Menu[] = [
  {
    label: "Edición",
    items: [
      editing("Deshacer", "undo", "Z"),
      editing("Rehacer", "redo", isMac ? "⇧Z" : "Y"),
      editing("Cortar", "cut", "X"),
      editing("Copiar", "copy", "C"),
      editing("Pegar", "paste", "V"),
      editing("Seleccionar todo", "selectAll", "A"),
    ],
  },
  {
    label: "Ver",
    items: [
      { label: "Recargar", click: (window) => window.reload() },
      { label: "Pantalla completa", click: (window) => window.toggleFullScreen() },
    ],
  },
  {
    label: "Ventana",
    items: [
      { label: "Minimizar", click: (window) => window.minimize() },
      { label: "Cerrar", click: (window) => window.close() },
    ],
  },
]

/** Quitting a server stops every till of the shop, so no key does it. */
export function setupApplicationMenuWithoutQuitShortcut(): void {
  const quitting = (menu: string, label: string) => ({ label: menu, items: [{ label, click: () => quit() }] })
  setApplicationMenu(
    isMac
      ? [quitting("Tendalix", "Salir de Tendalix"), ...STANDARD_MENUS]
      : [...STANDARD_MENUS, quitting("Archivo", "Salir")],
  )
}
