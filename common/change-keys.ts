/** Nobody waits longer than this before pressing again. A clock may be set between two presses, so none is asked. */
const KEPT_MS = 10 * 60_000

export interface ChangeSubject {
  /**
   * What is changed. Of one name and one sender, a payment of 5.000 and the next one of 7.000 may be two tries of one
   * payment.
   */
  name?: string | undefined
  /** The dialog or the form. The same change, sent from a new one, is meant as another change. */
  sender?: { isConnected: boolean } | undefined
  /** The change sets a switch or a value: on, off and on again are three changes, and none is a repeat. */
  isSetting?: boolean
}

export interface UnansweredChange {
  key: string
  content: string
  subject: ChangeSubject
  /** By `performance.now()`. */
  since: number
  /** The change was sent, and no answer came. */
  isLost: boolean
}

/**
 * The keys by which a server knows a change again. A key lasts until its change is answered: a second press after a
 * lost reply is then the same change.
 */
export function createChangeKeys() {
  const unanswered = new Map<string, UnansweredChange>()
  const forgetOld = (next: string) => {
    for (const { content, since, subject } of unanswered.values()) {
      const isOver = performance.now() - since >= KEPT_MS || subject.sender?.isConnected === false
      if (isOver || (subject.isSetting && content !== next)) unanswered.delete(content)
    }
  }

  return {
    begin(content: string, subject: ChangeSubject) {
      forgetOld(content)
      const kept = unanswered.get(content)
      const change = kept ?? {
        key: crypto.randomUUID(),
        content,
        subject,
        since: performance.now(),
        isLost: false,
      }
      change.isLost = false
      unanswered.set(content, change)
      return { change, isRepeat: kept !== undefined }
    },
    end(change: UnansweredChange) {
      change.isLost = false
      unanswered.delete(change.content)
    },
    /** Another change of the same subject that nobody answered. */
    lostBeside(content: string, { name, sender }: ChangeSubject) {
      forgetOld(content)
      if (name === undefined || unanswered.has(content)) return undefined
      return [...unanswered.values()].find(
        ({ isLost, subject }) => isLost && subject.name === name && subject.sender === sender,
      )
    },
  }
}
