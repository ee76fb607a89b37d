/*
 * Values travel as JSON text. What JSON cannot say stands in a marked text: bytes, and a value left out between
 * two given ones. A text that begins with the mark itself is marked too, so no text can pass for bytes.
 *
 * Both functions also run inside windows, which get their source text: they must not use anything outside.
 */

export function encode(value: unknown): string {
  return JSON.stringify(value, function (this: Record<string, unknown>, key, plain) {
    // `plain` has been through toJSON, which turns a Buffer into a list of numbers.
    const original = this[key]
    if (original instanceof Uint8Array) return `\0b${original.toBase64()}`
    if (original === undefined && Array.isArray(this)) return "\0u"
    return typeof plain === "string" && plain.startsWith("\0") ? `\0t${plain}` : plain
  })
}

export function decode(text: string): unknown {
  // A reviver makes parsing several times slower, and hardly any message needs it.
  if (!text.includes('"\\u0000')) return JSON.parse(text)
  return JSON.parse(text, (_key, value) => {
    if (typeof value !== "string" || !value.startsWith("\0")) return value
    if (value[1] === "b") return Uint8Array.fromBase64(value.slice(2))
    return value[1] === "t" ? value.slice(2) : undefined
  })
}
