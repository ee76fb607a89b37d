import type { ActionReply } from "../../../bridge/lines.ts"
import { MAX_WINDOWS_REACHED } from "../../../common/refusal-codes.ts"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { registerChildWindow } from "./child-window-registry.ts"

type WindowReply = ActionReply & { windowCount?: number }

/** A kind of child window of which several may be open at once, but not any number. */
export class CountedWindows {
  /** Oldest first, each with what it is for. */
  readonly #open = new Map<AppWindow, string>()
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

  /** Whoever asks for a window while the same one is on its way means that one, as with a double click. */
  openOnce(subject: object, create: () => AppWindow): WindowReply {
    const purpose = JSON.stringify(subject)
    const coming = [...this.#open].findLast(([window, its]) => its === purpose && window.isLoading)
    if (!coming) return this.open(subject, create)
    void coming[0].focus()
    return { success: true, windowCount: this.#open.size }
  }

  /** At the limit the user is told, and no window is closed to make room. */
  open(subject: object, create: () => AppWindow): WindowReply {
    if (this.isFull) {
      showErrorBox(
        "Límite de ventanas alcanzado",
        `No puedes abrir más de ${this.#max} ventanas de ${this.#label} simultáneamente.\nCierra una ventana existente para abrir una nueva.`,
      ).catch((error) => console.error("[windows]", error))
      return { success: false, message: MAX_WINDOWS_REACHED }
    }
    const window = registerChildWindow(create())
    this.#open.set(window, JSON.stringify(subject))
    window.once("closed", () => this.#open.delete(window))
    return { success: true, windowCount: this.#open.size }
  }
}
