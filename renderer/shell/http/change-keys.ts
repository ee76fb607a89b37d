/** Longer than anybody waits before pressing again. */
const KEPT_MS = 10 * 60_000

interface Unanswered {
  key: string
  since: number
  /** The dialog that sent it: whoever opens another one means another change. */
  dialog: Element | undefined
}

const unanswered = new Map<string, Unanswered>()

const isKept = ({ since, dialog }: Unanswered) =>
  Date.now() - since < KEPT_MS && (dialog === undefined || dialog.isConnected)

const openDialog = () => [...document.querySelectorAll("[role=dialog], [role=alertdialog]")].at(-1)

/**
 * The key by which the server knows a change again. It lasts until that change is answered: a request that the
 * browser sends again by itself and a second press after a lost reply are then one change.
 */
export function changeKeyOf(content: string): { key: string; isRepeat: boolean } {
  const kept = unanswered.get(content)
  if (kept && isKept(kept)) return { key: kept.key, isRepeat: true }
  const key = crypto.randomUUID()
  unanswered.set(content, { key, since: Date.now(), dialog: openDialog() })
  return { key, isRepeat: false }
}

export const endChange = (content: string) => void unanswered.delete(content)
