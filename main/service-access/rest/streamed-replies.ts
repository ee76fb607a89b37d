import { pipeline } from "node:stream/promises"
import type { Response } from "express"
import { giveWay } from "../../database/restore-flag.ts"

const ROWS_AT_ONCE = 100

/** Sends a body piece by piece, as fast as the caller takes it. */
export const streamTo = (response: Response, pieces: AsyncIterable<string> | NodeJS.ReadableStream) =>
  pipeline(pieces, response).catch((error) => {
    // The caller has changed its mind.
    if (error.code !== "ERR_STREAM_PREMATURE_CLOSE") throw error
  })

const isLongList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length > 10 * ROWS_AT_ONCE

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  value instanceof Object && Object.getPrototypeOf(value) === Object.prototype

/** A long list, or a report that has one among its fields. */
export const isLong = (payload: unknown): payload is object =>
  isLongList(payload) || (isPlainRecord(payload) && Object.values(payload).some(isLongList))

function* listInPieces(rows: readonly unknown[]): Generator<string> {
  yield "["
  for (let from = 0; from < rows.length; from += ROWS_AT_ONCE) {
    yield (from > 0 ? "," : "") + JSON.stringify(rows.slice(from, from + ROWS_AT_ONCE)).slice(1, -1)
  }
  yield "]"
}

function* recordInPieces(record: object): Generator<string> {
  let separator = "{"
  for (const [name, value] of Object.entries(record)) {
    if (value === undefined) continue
    yield `${separator}${JSON.stringify(name)}:`
    if (isLongList(value)) yield* listInPieces(value)
    else yield JSON.stringify(value)
    separator = ","
  }
  yield "}"
}

/** The usual envelope, in pieces: one text of many megabytes takes longer than its rows took to read, and tills wait. */
export async function* envelopeInPieces(payload: object): AsyncGenerator<string> {
  yield '{"success":true,"payload":'
  for (const piece of Array.isArray(payload) ? listInPieces(payload) : recordInPieces(payload)) {
    await giveWay()
    yield piece
  }
  yield "}"
}
