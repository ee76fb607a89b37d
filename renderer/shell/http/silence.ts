import { bridge } from "../bridge.ts"

const LOOK_EVERY_MS = 6000
/** One look may fail because the Wi-Fi changes its access point. */
const MOST_SILENT_LOOKS = 2
/** Two minutes: on a slow line a large upload keeps the looks waiting, too. */
const MOST_SILENT_LOOKS_WHILE_UPLOADING = 20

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
