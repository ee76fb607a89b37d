import type { CloudChange } from "../../../common/machine/cloud-change.ts"
import { bridge } from "../bridge.ts"

/**
 * When a kept connection breaks, the browser sends the request again by itself, and the cloud service, which knows no
 * keys, would do the change twice. So changes go there by the back end, which opens a connection for each. `onPiece`
 * gets the answer while it is written. The result is null when no answer came, or only a part of it.
 */
export async function changeInCloud(
  change: Omit<CloudChange, "id" | "inPieces">,
  signal: AbortSignal,
  onPiece?: (piece: string) => void,
) {
  const { cloud } = bridge()
  const id = crypto.randomUUID()
  const stop = () => cloud.stop(id)
  const leave = onPiece && cloud.onPiece((of, piece) => of === id && onPiece(piece))
  signal.addEventListener("abort", stop)
  try {
    return signal.aborted ? null : await cloud.change({ ...change, id, inPieces: Boolean(onPiece) })
  } finally {
    signal.removeEventListener("abort", stop)
    leave?.()
  }
}
