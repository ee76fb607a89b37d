import { ApiError } from "../http/api-error.ts"
import { getBaseUrl } from "../http/base-url.ts"
import { digest } from "../http/query-snapshot.ts"
import { request, whenAnswered } from "../http/request.ts"
import { swal } from "../kit/layers/alerts.tsx"
import { readStored, writeStored } from "../window-storage.ts"
import { refresh } from "./refresh.ts"

const STORAGE_KEY = "unanswered-changes"
/** Longer than the outage after which somebody tries again. */
const KEPT_MS = 24 * 60 * 60 * 1000

interface Unanswered {
  content: string
  at: number
}

/** What was sent, from whatever window, and though that has closed since. */
function readUnanswered(): Record<string, Unanswered> {
  const all: Record<string, Unanswered> = JSON.parse(readStored(STORAGE_KEY) ?? "{}")
  return Object.fromEntries(Object.entries(all).filter(([, { at }]) => Date.now() - at < KEPT_MS))
}

const note = (name: string, content: string) =>
  writeStored(STORAGE_KEY, JSON.stringify({ ...readUnanswered(), [name]: { content, at: Date.now() } }))

function forget(name: string) {
  const { [name]: _, ...others } = readUnanswered()
  writeStored(STORAGE_KEY, JSON.stringify(others))
}

/** The dialogs in which a new record was lost, and its path: with another amount or account it may be the same thing. */
const lostIn = new WeakMap<object, string>()

/** Passwords are too short to be safe in a digest. */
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
 * Sends a change that its server will not know again. Nobody can be asked what became of one without an answer, so
 * its person looks, and decides about a repeat.
 */
export async function repeatKnowingly<Answer>(
  { content, method, path, sender = {} }: Change,
  send: () => Promise<Answer>,
): Promise<Answer> {
  const isNew = method === "POST"
  const sent = await digest(`${getBaseUrl()} ${withoutPasswords(content)}`)
  // What sets a value ends with the next that sets it otherwise: the same after that is no repeat.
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
      // Nothing has been asked yet, and the next read may be a minute away.
      request("GET", "/health", undefined).catch(() => {})
    }
    throw failure
  }
}
