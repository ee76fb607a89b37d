import { bridge } from "../bridge.ts"

const LOOK_EVERY_MS = 6000
/** A Wi-Fi that changes its access point is away for a moment. */
const MOST_SILENT_LOOKS = 2
/** A large body fills a slow line, and the looks wait behind it: two minutes. */
const MOST_SILENT_LOOKS_WHILE_UPLOADING = 20

let look: Promise<boolean> | undefined

/** One look serves all that wait in this window. */
const isServerThere = () => {
  look ??= bridge()
    .config.isServerThere()
    .finally(() => {
      look = undefined
    })
  return look
}

/**
 * Runs a request until it ends or its server has fallen silent, which aborts the signal that it gets. Long work at a
 * living server goes on. The network alone would repeat what was lost for many minutes, and nobody could leave the dialog.
 */
export async function unlessSilent<Answer>(
  ask: (silence: AbortSignal) => Promise<Answer>,
  isUpload = false,
): Promise<Answer> {
  const most = isUpload ? MOST_SILENT_LOOKS_WHILE_UPLOADING : MOST_SILENT_LOOKS
  const silence = new AbortController()
  let silentLooks = 0
  const watch = setInterval(async () => {
    silentLooks = (await isServerThere()) ? 0 : silentLooks + 1
    if (silentLooks >= most) silence.abort()
  }, LOOK_EVERY_MS)
  try {
    return await ask(silence.signal)
  } finally {
    clearInterval(watch)
  }
}
