/*
 * Splits an answer into lines and groups them into blocks, leaving what is inside a text to
 * parseInline. readBlocks offers the current line to one reader after the other; a reader returns
 * nothing, or a block with the index of the next unread line. The paragraph reader takes whatever
 * the others refuse, so it stands last. Only quotes lead back into readBlocks, and their depth is
 * counted to bound the stack.
 */
import { type InlineToken, parseInline } from "./inline.ts"

export type Alignment = "left" | "center" | "right"

export type MarkdownBlock =
  | { kind: "paragraph"; tokens: InlineToken[] }
  | { kind: "heading"; level: number; tokens: InlineToken[] }
  | { kind: "code"; lang?: string; value: string }
  | { kind: "hr" }
  | { kind: "quote"; blocks: MarkdownBlock[] }
  | { kind: "list"; ordered: boolean; start: number; items: InlineToken[][] }
  | { kind: "table"; header: InlineToken[][]; align: Alignment[]; rows: InlineToken[][][] }

/** A block and the line after it. */
type Read = [block: MarkdownBlock, next: number] | undefined

/** Deeper quotes are text: an answer made of ">" must not exhaust the stack each time that the chat opens. */
const MAX_DEPTH = 20

/**
 * Only word characters may follow the backticks, so "```a b" opens nothing.
 */
const FENCE = /^\s*```(\w*)\s*$/
const CLOSING_FENCE = /^\s*```\s*$/
const HEADING = /^\s{0,3}(#{1,6})\s+(?=\S)/
const QUOTE = /^\s{0,3}>\s?/
/**
 * The group holds the number of an ordered item and is undefined for a bullet. The blank after the
 * mark is required, so "-5" and "**a**" are no items.
 */
const ITEM = /^\s*(?:[-*+]|(\d{1,9})[.)])\s+/
const INDENTED = /^\s{2,}\S/

function isRule(line: string) {
  const marks = line.replace(/\s+/g, "")
  const [mark = ""] = marks
  // "* * *" becomes "***" and passes; "--" is too short. The length test also stops an empty line,
  // whose empty mark would pass the other two.
  return marks.length >= 3 && "-*_".includes(mark) && marks === mark.repeat(marks.length)
}

function readCode(lines: string[], at: number): Read {
  const fence = FENCE.exec(lines[at]!)
  if (!fence) return
  // Without a closing fence the code runs to the last line. The returned index then lies past the
  // end, which simply stops readBlocks.
  let end = at + 1
  while (end < lines.length && !CLOSING_FENCE.test(lines[end]!)) end++
  return [{ kind: "code", lang: fence[1] || undefined, value: lines.slice(at + 1, end).join("\n") }, end + 1]
}

const readRule = (lines: string[], at: number): Read =>
  isRule(lines[at]!) ? [{ kind: "hr" }, at + 1] : undefined

/** "Ventas ##" is the title "Ventas", "C#" is itself. */
function withoutClosingMarks(title: string) {
  const text = title.trimEnd()
  let end = text.length
  while (text[end - 1] === "#") end--
  // The marks go only if a blank stands before them. In "# ##" the title is nothing but marks: end
  // falls to 0 and the title stays whole.
  return end < text.length && /\s/.test(text[end - 1] ?? "") ? text.slice(0, end).trimEnd() : text
}

function readHeading(lines: string[], at: number): Read {
  const line = lines[at]!
  const [start, marks] = HEADING.exec(line) ?? []
  if (!start || !marks) return
  const tokens = parseInline(withoutClosingMarks(line.slice(start.length)))
  return [{ kind: "heading", level: marks.length, tokens }, at + 1]
}

const PIPE = /(?<!\\)\|/

/** The cells between the pipes; those at both ends of a row are its frame. */
export function splitTableRow(line: string): string[] {
  const cells = line.trim().split(PIPE)
  // "| a | b |" splits into four pieces, of which the outer two are empty and go; the empty cell
  // inside "a||b" stays. A lone "|" keeps one empty cell.
  if (cells[0] === "") cells.shift()
  if (cells.length > 1 && cells.at(-1) === "") cells.pop()
  return cells.map((cell) => cell.trim().replaceAll("\\|", "|"))
}

export const isTableSeparator = (line: string) =>
  line.includes("|") && splitTableRow(line).every((cell) => /^:?-+:?$/.test(cell))

export function readAlign(cell: string): Alignment {
  if (!cell.endsWith(":")) return "left"
  return cell.startsWith(":") ? "center" : "right"
}

function readTable(lines: string[], at: number): Read {
  // The line below must be a separator with a pipe of its own, so "a|b" above "---" is a paragraph
  // and a rule. Past the last line, the empty text fails the test.
  if (!lines[at]!.includes("|") || !isTableSeparator(lines[at + 1] ?? "")) return
  const cellsOf = (line: string) => splitTableRow(line).map(parseInline)
  let end = at + 2
  while (lines[end]?.includes("|")) end++
  const [header, ...rows] = [lines[at]!, ...lines.slice(at + 2, end)].map(cellsOf)
  return [{ kind: "table", header: header!, align: splitTableRow(lines[at + 1]!).map(readAlign), rows }, end]
}

function readQuote(lines: string[], at: number, depth: number): Read {
  // At the limit the line falls through to readParagraph, which keeps its ">" as text.
  if (depth >= MAX_DEPTH) return
  let end = at
  while (QUOTE.test(lines[end] ?? "")) end++
  if (end === at) return
  // One mark goes per level: ">> dos" becomes "> dos", which the next readBlocks takes as a quote
  // again.
  const inner = lines.slice(at, end).map((line) => line.replace(QUOTE, ""))
  return [{ kind: "quote", blocks: readBlocks(inner, depth + 1) }, end]
}

function itemOf(line: string) {
  const mark = ITEM.exec(line)
  return (
    mark && { ordered: mark[1] !== undefined, start: Number(mark[1] ?? 1), text: line.slice(mark[0].length) }
  )
}

/** Lists are flat: what is indented below an item belongs to its text. */
function readList(lines: string[], at: number): Read {
  const first = itemOf(lines[at]!)
  if (!first) return
  const items = [first.text]
  let end = at + 1
  for (; end < lines.length; end++) {
    const line = lines[end]!
    const item = itemOf(line)
    // A line that is no item gives undefined, which equals neither true nor false.
    const isOwnKind = item?.ordered === first.ordered
    // An indented item of the list's own kind starts a new line in the text, anything else is
    // joined by a blank: "1. uno", "  - a", "  2. b" give "uno - a\nb". A blank line fits no
    // branch and ends the list.
    if (INDENTED.test(line)) items.push(`${items.pop()}${isOwnKind ? `\n${item.text}` : ` ${line.trim()}`}`)
    else if (isOwnKind) items.push(item.text)
    else break
  }
  const { ordered, start } = first
  return [{ kind: "list", ordered, start, items: items.map(parseInline) }, end]
}

/**
 * What cuts a paragraph short. Tables are not among them, so one right below a text stays part of
 * it.
 */
const STARTS = [FENCE, HEADING, QUOTE, ITEM]

function readParagraph(lines: string[], at: number): [MarkdownBlock, number] {
  const goesOn = (line: string) => line.trim() && !isRule(line) && !STARTS.some((start) => start.test(line))
  // The first line is taken unchecked, so readBlocks moves on by at least one line each turn and
  // must end.
  let end = at + 1
  while (end < lines.length && goesOn(lines[end]!)) end++
  const text = lines.slice(at, end).map((line) => line.trim())
  return [{ kind: "paragraph", tokens: parseInline(text.join("\n")) }, end]
}

function readBlocks(lines: string[], depth: number): MarkdownBlock[] {
  const blocks: MarkdownBlock[] = []
  let at = 0
  while (at < lines.length) {
    if (!lines[at]!.trim()) {
      at++
      continue
    }
    // Rules are tried before lists, or "* * *" would be read as an item.
    const [block, next] =
      readCode(lines, at) ??
      readRule(lines, at) ??
      readHeading(lines, at) ??
      readTable(lines, at) ??
      readQuote(lines, at, depth) ??
      readList(lines, at) ??
      readParagraph(lines, at)
    blocks.push(block)
    at = next
  }
  return blocks
}

/** The light Markdown in which the assistant answers. HTML is text like any other. */
export const parseMarkdown = (text = ""): MarkdownBlock[] =>
  readBlocks(text.replaceAll("\r\n", "\n").split("\n"), 0)
