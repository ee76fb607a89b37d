import { ApiError } from "../http/api-error.ts"
import { getBaseUrl } from "../http/base-url.ts"
import { digest } from "../http/query-snapshot.ts"
import { request, whenAnswered } from "../http/request.ts"
import { swal } from "../kit/layers/alerts.tsx"
import { readStored, writeStored } from "../window-storage.ts"
import { refresh } from "./refresh.ts"

const STORAGE_KEY = "unanswered-changes"
/** An outage may last for hours before somebody tries again. */
const KEPT_MS = 24 * 60 * 60 * 1000

/** The time of day, which a clock that is set does not change while this window is open. */
const now = () => performance.timeOrigin + performance.now()

interface Unanswered {
  content: string
  at: number
}

/** The unanswered changes of every window, also of those that have closed since. */
function readUnanswered(): Record<string, Unanswered> {
  const all: Record<string, Unanswered> = JSON.parse(readStored(STORAGE_KEY) ?? "{}")
  return Object.fromEntries(Object.entries(all).filter(([, { at }]) => now() - at < KEPT_MS))
}

const note = (name: string, content: string) =>
  writeStored(STORAGE_KEY, JSON.stringify({ ...readUnanswered(), [name]: { content, at: now() } }))

function forget(name: string) {
  const { [name]: _, ...others } = readUnanswered()
  writeStored(STORAGE_KEY, JSON.stringify(others))
}

/**
 * For each dialog, the path of a new record that got no answer. The next one from that dialog may be the same thing
 * with another amount or account.
 */
const lostIn = new WeakMap<object, string>()

/** A short password could be guessed from its digest. */
const withoutPasswords = (content: string) => content.replace(/"\w*password\w*":"(\\.|[^"\\])*"/g, "")

/** The cloud service refuses movements of money with this status and its reason. */
const REFUSED_WORK = 500
const isAnswer = (failure: unknown) =>
  failure instanceof ApiError &&
  (failure.status < 500 || (failure.status === REFUSED_WORK && failure.success === false))

async function askBeforeRepeating() {
  void refresh("everything")
  const { isConfirmed } = await swal.fire({
    icon: "warning",
    title: "¿Registrarlo otra vez?",
    text: "El intento anterior quedó sin respuesta y puede estar registrado. Búscalo en la lista antes de repetirlo.",
    confirmText: "Registrar otra vez",
    cancelText: "No",
  })
  if (isConfirmed) return
  const error = "No se registró otra vez. Busca en la lista el intento que quedó sin respuesta."
  throw new ApiError(409, { error })
}

interface Change {
  content: string
  method: string
  path: string
  /** The dialog or the form. */
  sender?: object | undefined
}

/**
 * Sends a change to the cloud service, which would do a repeat again, and can't say what became of a change without an
 * answer. So the person looks for it, and decides whether to repeat it.
 */
export async function repeatKnowingly<Answer>(
  { content, method, path, sender = {} }: Change,
  send: () => Promise<Answer>,
): Promise<Answer> {
  const isNew = method === "POST"
  const sent = await digest(`${getBaseUrl()} ${withoutPasswords(content)}`)
  // A switch has one entry, which its next change replaces: on, off and on again are no repeat.
  const name = isNew ? sent : path
  const isRepeat = readUnanswered()[name]?.content === sent || (isNew && lostIn.get(sender) === path)
  if (isRepeat) await askBeforeRepeating()
  note(name, sent)
  const settle = () => {
    forget(name)
    lostIn.delete(sender)
  }
  try {
    const answer = await send()
    settle()
    return answer
  } catch (failure) {
    if (isAnswer(failure)) settle()
    else {
      if (isNew) lostIn.set(sender, path)
      whenAnswered(name, () => void refresh("everything"))
      // The next read, which shows that the service is back, may be a minute away.
      request("GET", "/health", undefined).catch(() => {})
    }
    throw failure
  }
}
