export type MessageBoxType = "none" | "info" | "warning" | "error" | "question"

export interface MessageBoxOptions {
  type?: MessageBoxType
  title?: string
  message: string
  detail?: string
  /** "OK" alone unless given. */
  buttons?: string[]
  /** The button that Enter chooses; the first one unless given. */
  defaultId?: number
  /** What Escape and closing the window answer; the last button unless given. */
  cancelId?: number
}
