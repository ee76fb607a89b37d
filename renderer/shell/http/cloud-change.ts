import type { CloudChange } from "../../../common/machine/cloud-change.ts"
import { bridge } from "../bridge.ts"

/**
 * The browser repeats a request by itself when a connection that it had kept breaks. The cloud service can't know
 * the repeat by a key, so changes go there by the back end, which opens a connection for each. With `onPiece` the answer
 * comes there while it is written. Null when none came, or not to its end.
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
