import type { ActionReply } from "../../../bridge/lines.ts"
import { MAX_WINDOWS_REACHED } from "../../../common/refusal-codes.ts"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { registerChildWindow } from "./child-window-registry.ts"

/** A kind of child window of which several may be open at once, but not any number. */
export class CountedWindows {
  readonly #open = new Set<AppWindow>()
  readonly #label: string
  readonly #max: number

  /** The label ends "ventanas de …". */
  constructor(label: string, max: number) {
    this.#label = label
    this.#max = max
  }

  get usage(): { count: number; max: number } {
    return { count: this.#open.size, max: this.#max }
  }

  get isFull(): boolean {
    return this.#open.size >= this.#max
  }

  /** At the limit the user is told, and no window is closed to make room. */
  open(create: () => AppWindow): ActionReply & { windowCount?: number } {
    if (this.isFull) {
      showErrorBox(
        "Límite de ventanas alcanzado",
        `No puedes abrir más de ${this.#max} ventanas de ${this.#label} simultáneamente.\nCierra una ventana existente para abrir una nueva.`,
      ).catch((error) => console.error("[windows]", error))
      return { success: false, message: MAX_WINDOWS_REACHED }
    }
    const window = registerChildWindow(create())
    this.#open.add(window.once("closed", () => this.#open.delete(window)))
    return { success: true, windowCount: this.#open.size }
  }
}
