import { constants } from "node:buffer"
import type { Row } from "../whole-rows.ts"

const INSERT_CHUNK = 2000
const FULL_CHUNK_BYTES = 16 * 2 ** 20
// A few kilobytes of an archive can inflate to more than this process has. But a bound that a stored row can pass
// would make every backup of that shop useless: texts have no limit of their own, and a request carries 10 MB.
const MOST_CHUNK_BYTES = constants.MAX_STRING_LENGTH
const MOST_VALUES_IN_ROW = 2 ** 23

const [QUOTE, BACKSLASH, COMMA, LIST, RECORD, LIST_END, RECORD_END] = Buffer.from('"\\,[{]}')

/**
 * The rows of a JSON list of any length, however it is indented. The list is only cut between its rows, and the
 * runtime parses each piece: a streaming parser is slower, and loses a byte order mark that stands in a text.
 */
export async function* readRowChunks(
  source: AsyncIterable<Buffer> | Iterable<Buffer>,
): AsyncGenerator<Row[]> {
  const findCommas = commaFinder()
  let pieces: Buffer[] = []
  let size = 0
  let rows = 0
  for await (const bytes of source) {
    let start = 0
    for (const comma of findCommas(bytes)) {
      if (++rows < INSERT_CHUNK && size < FULL_CHUNK_BYTES) continue
      yield parseRows([...pieces, bytes.subarray(start, comma), Buffer.from("]")])
      pieces = [Buffer.from("[")]
      size = rows = 0
      start = comma + 1
    }
    pieces.push(bytes.subarray(start))
    size += bytes.length - start
    if (size > MOST_CHUNK_BYTES) throw new Error("a row without end")
  }
  yield parseRows(pieces)
}

/** Gives a function that is handed the list's bytes in their order, and answers where a row ends among them. */
function commaFinder(): (bytes: Buffer) => number[] {
  let depth = 0
  let isInText = false
  let isEscaped = false
  let values = 0
  return (bytes) => {
    const commas: number[] = []
    for (let place = 0; place < bytes.length; place++) {
      const byte = bytes[place]
      if (isEscaped) isEscaped = false
      else if (byte === QUOTE) isInText = !isInText
      else if (isInText) isEscaped = byte === BACKSLASH
      else if (byte === LIST_END || byte === RECORD_END) depth--
      else if (byte === COMMA && depth === 1) {
        commas.push(place)
        values = 0
      } else if (byte === COMMA || byte === LIST || byte === RECORD) {
        if (byte !== COMMA) depth++
        if (++values > MOST_VALUES_IN_ROW) throw new Error("a row without end")
      }
    }
    return commas
  }
}

const isRow = (value: unknown) => typeof value === "object" && value !== null && !Array.isArray(value)

function parseRows(pieces: Buffer[]): Row[] {
  const rows: unknown = JSON.parse(Buffer.concat(pieces).toString())
  if (!Array.isArray(rows) || !rows.every(isRow)) throw new Error("not a list of rows")
  return rows
}
