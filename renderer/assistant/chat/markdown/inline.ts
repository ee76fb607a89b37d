/** What a line of text is made of. */
export type InlineToken =
  | { kind: "text" | "code"; value: string }
  | { kind: "bold" | "italic" | "strike"; tokens: InlineToken[] }
  | { kind: "link"; href: string; tokens: InlineToken[] }

export const isSafeHref = (target: string) => /^(?:https?:\/\/|mailto:)/i.test(target)

/**
 * An underscore inside a word is part of a name ("codigo_de_barras"), and an asterisk between figures or before a
 * blank multiplies ("3 * 2.500").
 */
export function canEmphasize(marker: string, text: string, start: number, length: number): boolean {
  const [before, inner, after] = [start - 1, start + marker.length, start + length].map(
    (at) => text[at] ?? "",
  )
  if (/\s/.test(inner!)) return false
  if (marker.startsWith("_")) return !/[\p{L}\p{N}]/u.test(before! + after!)
  return !/\d\d/.test(before! + inner!)
}

/**
 * The marks around a stretch of text, the longer ones first. None can hold itself, so they nest a few levels deep
 * at most; and none searches the same text twice, or a long answer full of open marks would hold the window.
 */
const SPANS = [
  { kind: "code", pattern: /(`)([^`\n]+)`/y },
  { kind: "bold", pattern: /(\*\*|__)(.+?)\1/sy },
  { kind: "strike", pattern: /(~~)(.+?)~~/sy },
  { kind: "italic", pattern: /([*_])([^*_\n]+)\1/y },
] as const

function pushText(tokens: InlineToken[], value: string) {
  if (value) tokens.push({ kind: "text", value })
}

interface Found {
  token: InlineToken
  length: number
}

function findSpan(text: string, at: number): Found | undefined {
  for (const { kind, pattern } of SPANS) {
    pattern.lastIndex = at
    const [whole, marker, inner] = pattern.exec(text) ?? []
    if (!whole || !marker || !inner) continue
    const { length } = whole
    if (kind === "code") return { length, token: { kind, value: inner } }
    if (kind === "strike" || canEmphasize(marker, text, at, length))
      return { length, token: { kind, tokens: parseInline(inner) } }
  }
}

/** Where a pattern is next found, for questions that only move forward. */
function lookAhead(text: string, pattern: RegExp) {
  let found = -1
  return (from: number) => {
    if (found < from) {
      pattern.lastIndex = from
      found = pattern.exec(text)?.index ?? text.length
    }
    return found
  }
}

function linksOf(text: string) {
  const endOfLabel = lookAhead(text, /]/g)
  const endOfTarget = lookAhead(text, /[)\s]/g)
  return (at: number): Found | undefined => {
    if (text[at] !== "[") return
    const label = endOfLabel(at + 1)
    if (text[label + 1] !== "(") return
    const end = endOfTarget(label + 2)
    if (text[end] !== ")" || end === label + 2) return
    const href = text.slice(label + 2, end)
    const name = text.slice(at + 1, label) || href
    return {
      length: end + 1 - at,
      token: isSafeHref(href)
        ? { kind: "link", href, tokens: parseInline(name) }
        : { kind: "text", value: name },
    }
  }
}

export function parseInline(text: string): InlineToken[] {
  const tokens: InlineToken[] = []
  const findLink = linksOf(text)
  const nextMark = lookAhead(text, /[\\`[*_~]/g)
  let plain = ""
  let at = 0
  while (at < text.length) {
    const mark = nextMark(at)
    plain += text.slice(at, mark)
    at = mark
    if (text[at] === "\\") {
      plain += text[at + 1] ?? "\\"
      at += 2
      continue
    }
    const found = findLink(at) ?? findSpan(text, at)
    if (found) {
      pushText(tokens, plain)
      plain = ""
      tokens.push(found.token)
      at += found.length
    } else {
      plain += text[at] ?? ""
      at++
    }
  }
  pushText(tokens, plain)
  return tokens
}
