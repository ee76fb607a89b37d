/** Longer than anybody waits before pressing again. */
const KEPT_MS = 10 * 60_000

export interface ChangeSubject {
  /** Two different changes of one name may be two tries of one thing. */
  name?: unknown
  /** Whoever sends the same afterwards means another change. */
  isOver?(): boolean
}

export interface UnansweredChange {
  key: string
  content: string
  subject: ChangeSubject | undefined
  since: number
  /** It has been sent, and nobody answered. */
  isLost: boolean
}

/**
 * The keys by which a server knows a change again. A key lasts until its change is answered: a second press after a
 * lost reply is then the same change.
 */
export function createChangeKeys() {
  const unanswered = new Map<string, UnansweredChange>()
  const isKept = ({ since, subject }: UnansweredChange) =>
    Date.now() - since < KEPT_MS && !subject?.isOver?.()

  return {
    begin(content: string, subject?: ChangeSubject) {
      const kept = unanswered.get(content)
      const isRepeat = kept !== undefined && isKept(kept)
      const change = isRepeat
        ? kept
        : { key: crypto.randomUUID(), content, subject, since: Date.now(), isLost: false }
      unanswered.set(content, change)
      return { change, isRepeat }
    },
    end: ({ content }: UnansweredChange) => void unanswered.delete(content),
    /** Another change of the same subject that nobody answered. */
    lostBeside: (content: string, subject: ChangeSubject | undefined) =>
      subject?.name && !unanswered.has(content)
        ? [...unanswered.values()].find(
            (change) => change.isLost && change.subject?.name === subject.name && isKept(change),
          )
        : undefined,
  }
}
