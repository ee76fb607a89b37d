import { type ChangeSubject, createChangeKeys, type UnansweredChange } from "../../../common/change-keys.ts"
import { NO_ANSWER } from "../../../common/refusal-codes.ts"
import { ApiError, codeOf, earlierTryDone, failureText, noAnswer, workDone } from "../http/api-error.ts"
import { serverKnowsKeys } from "../http/base-url.ts"
import { request, whenAnswered } from "../http/request.ts"
import { toast } from "../kit/layers/alerts.tsx"
import { isDone } from "./is-done.ts"
import { refresh } from "./refresh.ts"

const keys = createChangeKeys()

/** A server that is there says sooner than this what it has done. */
const PATIENCE_MS = 5000

/** Whether the server has done the change with this key; undefined while it can't be asked. */
const askIfDone = async (key: string): Promise<boolean | undefined> => {
  if (!serverKnowsKeys()) return undefined
  const signal = AbortSignal.timeout(PATIENCE_MS)
  return request<{ done: boolean }>("GET", `/changes/${key}`, undefined, { signal }).then(
    ({ data }) => data.payload?.done === true,
    () => undefined,
  )
}

/** The same for somebody who has more to send: that might be booked besides the first try, so it waits for the answer. */
const mustKnowIfDone = async ({ key }: UnansweredChange) => {
  const done = await askIfDone(key)
  if (done === undefined && serverKnowsKeys()) throw noAnswer()
  return done
}

/** The server is back: the screens read anew, and the person is told what went through, unless they have pressed again. */
const settle = async (change: UnansweredChange) => {
  void refresh("everything")
  if ((await askIfDone(change.key)) && change.isLost) {
    toast.fire({ icon: "info", title: "El intento que quedó sin respuesta ya está registrado." })
  }
}

/** Nobody knows whether the work was done: the server, or something on the way to it, broke off. */
const isUnanswered = (failure: unknown) =>
  !(failure instanceof ApiError && (failure.status < 500 || failure.isRefused))

const isRefusedRepeat = (failure: unknown) =>
  isDone({ success: false, code: codeOf(failure), message: failureText(failure, "") })

/**
 * Sends a change under a key by which the server knows it again, however often it is sent. Where no answer comes, the
 * server is asked what became of it, and every window reads anew. A change that turns out to be done already rejects
 * with `workDone`, which forms take for a success.
 */
export async function sendOnce<Answer extends object>(
  { content, subject }: { content: string; subject: ChangeSubject },
  send: (key: string) => Promise<Answer>,
): Promise<Answer> {
  const earlier = keys.lostBeside(content, subject)
  if (earlier) {
    const done = await mustKnowIfDone(earlier)
    keys.end(earlier)
    if (done) throw found(earlierTryDone())
  }
  const { change, isRepeat } = keys.begin(content, subject)
  try {
    const answer = await send(change.key)
    keys.end(change)
    if (isRepeat && "isRepeat" in answer && answer.isRepeat) throw workDone(true)
    return answer
  } catch (failure) {
    if (isUnanswered(failure)) {
      change.isLost = true
      const done = await askIfDone(change.key)
      if (done === undefined) {
        whenAnswered(change.key, () => void settle(change))
        // A server without keys was not asked, and the next read, which shows that it is back, may be a minute away.
        if (!serverKnowsKeys()) request("GET", "/health", undefined).catch(() => {})
      }
      if (!done) {
        if (failure instanceof ApiError) failure.isDoneByNow = () => mustKnowIfDone(change)
        throw failure
      }
    }
    keys.end(change)
    throw isUnanswered(failure) || isRefusedRepeat(failure) ? found(workDone(isRepeat)) : failure
  }
}

/** The screens still show what was there before the work. */
function found(failure: ApiError) {
  void refresh("everything")
  return failure
}

interface BridgeReply {
  success: boolean
  message?: string
  code?: string
}

/**
 * The same for a change that goes by the back end, whose refusals are replies. `name` says what is done to which record,
 * and `paidBefore` is that of `api`.
 */
export const sendOnceByBridge = <Answer extends BridgeReply>(
  { name, paidBefore, content }: { name: string; paidBefore?: number; content?: unknown },
  send: (key: string) => Promise<Answer>,
): Promise<Answer> =>
  sendOnce(
    { content: JSON.stringify([name, paidBefore, content]), subject: { name: `${name} ${paidBefore}` } },
    async (key) => {
      const reply = await send(key)
      if (reply.success) return reply
      const { message, code } = reply
      throw new ApiError(code === NO_ANSWER ? 503 : 400, { message, code })
    },
  )
