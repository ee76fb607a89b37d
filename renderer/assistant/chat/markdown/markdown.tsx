/*
 * Draws an answer as React elements: Markdown parses the text, Block picks the element for each
 * block, and Token does the same for the pieces of a text. Both levels can nest, blocks through
 * quotes and tokens through emphasis and links. What the answer says reaches the page as React
 * children and never as HTML, so tags in it show as characters.
 */
import { useMemo } from "react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { type MarkdownBlock, parseMarkdown } from "./blocks.ts"
import { CodeBlock } from "./code-block.tsx"
import type { InlineToken } from "./inline.ts"

/** Parts have no identity but their place: an answer only grows at its end. */
const placed = <Part,>(parts: Part[]) => Object.entries(parts)

const EMPHASIS = { bold: "strong", italic: "em", strike: "del" } as const

function Token({ token }: { token: InlineToken }) {
  // Text and code carry a value; the other kinds hold tokens of their own, which is what the lines
  // below rely on.
  if ("value" in token) return token.kind === "code" ? <code>{token.value}</code> : token.value
  const inner = <InlineTokens tokens={token.tokens} />
  // The parser makes a link token only for http, https and mailto targets; others arrive here as
  // text.
  if (token.kind === "link") {
    return (
      <a href={token.href} target="_blank" rel="noopener noreferrer">
        {inner}
      </a>
    )
  }
  const Emphasis = EMPHASIS[token.kind]
  return <Emphasis>{inner}</Emphasis>
}

const InlineTokens = ({ tokens }: { tokens: InlineToken[] }) =>
  placed(tokens).map(([place, token]) => <Token key={place} token={token} />)

/**
 * Cells find their alignment by column. Object.entries gives the place as a string, hence
 * Number(column). A cell beyond the last separator gets undefined, and React then leaves the
 * attribute out.
 */
function Table({ header, align, rows }: Extract<MarkdownBlock, { kind: "table" }>) {
  return (
    <div className="table-frame">
      <table>
        <thead>
          <tr>
            {placed(header).map(([column, tokens]) => (
              <th key={column} data-align={align[Number(column)]}>
                <InlineTokens tokens={tokens} />
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {placed(rows).map(([row, cells]) => (
            <tr key={row}>
              {placed(cells).map(([column, tokens]) => (
                <td key={column} data-align={align[Number(column)]}>
                  <InlineTokens tokens={tokens} />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

function List({ ordered, start, items }: Extract<MarkdownBlock, { kind: "list" }>) {
  const entries = placed(items).map(([place, tokens]) => (
    <li key={place}>
      <InlineTokens tokens={tokens} />
    </li>
  ))
  // A list that begins with "3)" counts on from 3; the start of a bullet list is always 1 and goes
  // unused.
  return ordered ? <ol start={start}>{entries}</ol> : <ul>{entries}</ul>
}

function Block({ block }: { block: MarkdownBlock }) {
  // There is no default, so a new kind of block needs its own case here to be drawn.
  switch (block.kind) {
    case "paragraph":
      return (
        <p>
          <InlineTokens tokens={block.tokens} />
        </p>
      )
    case "heading":
      // A paragraph and not h1 to h6, so titles in an answer don't mix with the headings of the
      // window. data-level keeps the level, 1 to 6.
      return (
        <p className="title" data-level={block.level}>
          <InlineTokens tokens={block.tokens} />
        </p>
      )
    case "code":
      // A fence without a language leaves lang undefined, so the default of CodeBlock applies.
      return <CodeBlock {...block} />
    case "hr":
      return <hr />
    case "quote":
      return (
        <blockquote>
          <Blocks blocks={block.blocks} />
        </blockquote>
      )
    case "list":
      return <List {...block} />
    case "table":
      return <Table {...block} />
  }
}

const Blocks = ({ blocks }: { blocks: MarkdownBlock[] }) =>
  placed(blocks).map(([place, block]) => <Block key={place} block={block} />)

/** An answer of the assistant. */
export function Markdown({ content, className }: { content: string; className?: string }) {
  // Spares the parsing when the parent renders again with the same text. A text that has grown is
  // parsed again from its start.
  const blocks = useMemo(() => parseMarkdown(content), [content])
  return (
    <div className={joinClasses("markdown", className)}>
      <Blocks blocks={blocks} />
    </div>
  )
}
