import { pipeline } from "node:stream/promises"
import type { Response } from "express"

const ROWS_AT_ONCE = 100

/** Sends a body piece by piece, as fast as the caller takes it. */
export const streamTo = (response: Response, pieces: Iterable<string> | NodeJS.ReadableStream) =>
  pipeline(pieces, response).catch((error) => {
    // The caller has changed its mind.
    if (error.code !== "ERR_STREAM_PREMATURE_CLOSE") throw error
  })

export const isLongList = (payload: unknown): payload is unknown[] =>
  Array.isArray(payload) && payload.length > 10 * ROWS_AT_ONCE

/** The usual envelope, in pieces: one text of many megabytes takes longer than its rows took to read, and tills wait. */
export function* envelopeInPieces(rows: readonly unknown[]): Generator<string> {
  yield '{"success":true,"payload":['
  for (let from = 0; from < rows.length; from += ROWS_AT_ONCE) {
    yield (from > 0 ? "," : "") + JSON.stringify(rows.slice(from, from + ROWS_AT_ONCE)).slice(1, -1)
  }
  yield "]}"
}
