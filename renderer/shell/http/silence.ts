import { bridge } from "../bridge.ts"

const LOOK_EVERY_MS = 6000
/** One look may fail because the Wi-Fi changes its access point. */
const MOST_SILENT_LOOKS = 2
/** Two minutes. */
const MOST_SILENT_LOOKS_WHILE_UPLOADING = 20

/** What keeps a request from being cut off too early or too late. */
export type Pace =
  /** On a slow line a large body keeps the looks waiting, too. */
  | "upload"
  /** A read that a screen repeats by itself: the next one may be answered, and comes only once this one has ended. */
  | "repeated"

const REPEATED_READ_ENDS_MS = 20_000

let look: Promise<boolean> | undefined

/** One look serves all requests of this window. */
const isServerThere = () => {
  look ??= bridge()
    .config.isServerThere()
    .finally(() => {
      look = undefined
    })
  return look
}

/**
 * Runs a request, and aborts its signal once the server has fallen silent. While the server answers the looks, long
 * work goes on. The system alone would wait for a dead line for many minutes, and nobody could leave the dialog.
 */
export async function unlessSilent<Answer>(
  ask: (silence: AbortSignal) => Promise<Answer>,
  pace?: Pace,
): Promise<Answer> {
  const most = pace === "upload" ? MOST_SILENT_LOOKS_WHILE_UPLOADING : MOST_SILENT_LOOKS
  const silence = new AbortController()
  let silentLooks = 0
  const watch = setInterval(async () => {
    silentLooks = (await isServerThere()) ? 0 : silentLooks + 1
    if (silentLooks >= most) silence.abort()
  }, LOOK_EVERY_MS)
  const end = pace === "repeated" ? setTimeout(() => silence.abort(), REPEATED_READ_ENDS_MS) : undefined
  try {
    return await ask(silence.signal)
  } finally {
    clearInterval(watch)
    clearTimeout(end)
  }
}
