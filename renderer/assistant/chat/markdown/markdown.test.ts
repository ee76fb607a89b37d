/*
 * Tests the parser and the components as one: draw renders a text to static HTML, and the tables
 * compare that string, so a row covers the whole way from lines through blocks and inline tokens
 * to elements. draw takes off the outer div and the fixed link attributes to keep the rows short.
 * The last test measures no output; it only has to finish in time with very long input.
 */
import { createElement } from "react"
import { renderToStaticMarkup } from "react-dom/server"
import { describe, expect, test } from "vitest"
import { PATIENCE_MS } from "../../../../tests/support/patience.ts"
import { parseMarkdown } from "./blocks.ts"
import { Markdown } from "./markdown.tsx"

/** What is drawn, without the attributes that are only for the look. */
const draw = (content: string) =>
  renderToStaticMarkup(createElement(Markdown, { content }))
    .replace(/^<div class="markdown">|<\/div>$/g, "")
    .replaceAll(' target="_blank" rel="noopener noreferrer"', "")

const lines = (...text: string[]) => text.join("\n")

describe("blocks", () => {
  // Each row holds a name, the text and its HTML. "#hashtag" is no heading for lack of a blank,
  // and "####### siete" has one mark more than the six levels allow.
  test.each([
    ["nothing", " \n\n", ""],
    ["lines of a paragraph", "uno \r\n  dos\n\ntres", "<p>uno\ndos</p><p>tres</p>"],
    ["a heading", "## Título ##\nSigue", '<p class="title" data-level="2">Título</p><p>Sigue</p>'],
    ["what only looks like a heading", "#hashtag\n####### siete", "<p>#hashtag\n####### siete</p>"],
    ["a title that ends in a mark", "# C#", '<p class="title" data-level="1">C#</p>'],
    ["rules", "* * *\n---\n _ _ _\n--", "<hr/><hr/><hr/><p>--</p>"],
    [
      "a quote in a quote",
      "> uno\n>> dos\n> - tres",
      "<blockquote><p>uno</p><blockquote><p>dos</p></blockquote><ul><li>tres</li></ul></blockquote>",
    ],
    ["a list from three", "3) tres\n4) cuatro", '<ol start="3"><li>tres</li><li>cuatro</li></ol>'],
    [
      "what is indented below an item",
      "1. uno\n  - a\n  2. b\n   sigue\n- otra",
      '<ol start="1"><li>uno - a\nb sigue</li></ol><ul><li>otra</li></ul>',
    ],
    ["two lists", "- a\n\n- b", "<ul><li>a</li></ul><ul><li>b</li></ul>"],
    ["a table inside a paragraph", "Ventas\na|b\n-|-", "<p>Ventas\na|b\n-|-</p>"],
    ["a rule below a text with a pipe", "a|b\n---", "<p>a|b</p><hr/>"],
    ["fences that are none", "```a b\n````", "<p>```a b\n````</p>"],
  ])("%s", (_, text, drawn) => {
    expect(draw(text)).toBe(drawn)
  })

  test("a table aligns its columns, and its rows keep their own cells", () => {
    // The "lun" row has a cell more than the header and "mar" two fewer; neither is cut or filled
    // up. The parser sees a\|b, whose escaped pipe stays inside the cell.
    const table = lines(
      "| Día | Total | N |",
      "|:--|--:|:-:|",
      "| lun | **5** | a\\|b | sobra |",
      "| mar |",
      "",
      "fin",
    )
    expect(draw(table).replace(/.*<tbody>/, "")).toBe(
      '<tr><td data-align="left">lun</td><td data-align="right"><strong>5</strong></td>' +
        '<td data-align="center">a|b</td><td>sobra</td></tr><tr><td data-align="left">mar</td></tr>' +
        "</tbody></table></div><p>fin</p>",
    )
  })

  test("code is shown as it stands, to the end when its fence never closes", () => {
    // The first bare fence closes the sql block and the second opens another, which never closes,
    // so "**abierto**" stays code.
    const drawn = draw(lines("  ```sql", "select *", "", "  # <b>", "```", "```", "**abierto**"))
    expect(drawn).toMatch(
      /<span>sql<.*<code>select \*\n\n {2}# &lt;b&gt;<\/code>.*<span>código<.*<code>\*\*abierto\*\*<\/code>/s,
    )
  })
})

// Each text is a single paragraph. In "3*2*5" the asterisks stand between figures and so mark
// nothing. A backslash disappears before whatever follows it, hence "C:carpeta", and stays only at
// the very end.
test.each([
  [
    "**a** __b__ *c* _d_ ~~e~~ `*f*`",
    "<strong>a</strong> <strong>b</strong> <em>c</em> <em>d</em> <del>e</del> <code>*f*</code>",
  ],
  ["**a *b* _c_\nd**", "<strong>a <em>b</em> <em>c</em>\nd</strong>"],
  ["codigo_de_barras y __init__", "codigo_de_barras y <strong>init</strong>"],
  ["3 * 2.500 * 2 = 15.000, 3*2*5", "3 * 2.500 * 2 = 15.000, 3*2*5"],
  ["sin cerrar **a, ~~b, `c, [d](e", "sin cerrar **a, ~~b, `c, [d](e"],
  ["\\*a\\* C:\\carpeta \\", "*a* C:carpeta \\"],
  ["[**Ver**](https://a.co/b?c=1&d=2)", '<a href="https://a.co/b?c=1&amp;d=2"><strong>Ver</strong></a>'],
  ["[](mailto:a@b.co)", '<a href="mailto:a@b.co">mailto:a@b.co</a>'],
])("%s", (text, drawn) => {
  expect(draw(text)).toBe(`<p>${drawn}</p>`)
})

test.each([
  "javascript:alert`1`",
  "JaVaScRiPt:alert`1`",
  "\u0001javascript:alert`1`",
  "data:text/html,<script>alert`1`</script>",
  "file:///etc/passwd",
  "//malo.example",
  "https:malo",
  "#/dashboard",
])("no link leads to %j", (target) => {
  expect(draw(`[**Gana** <b>](${target})`)).toBe("<p>**Gana** &lt;b&gt;</p>")
})

test("markup of the window is text", () => {
  // The text already holds an entity: its "&" has to be escaped once more, or the reader would see
  // "<" instead of "&lt;".
  const hostile = `<img src=x onerror="alert(1)">&lt;`
  const shown = "&lt;img src=x onerror=&quot;alert(1)&quot;&gt;&amp;lt;"
  expect(draw(hostile)).toBe(`<p>${shown}</p>`)
  // The quotes inside the address come out as entities, so they can't end the href and start an
  // attribute of their own.
  expect(draw(`- [${hostile}](https://a.co/"onclick="x)`)).toBe(
    `<ul><li><a href="https://a.co/&quot;onclick=&quot;x">${shown}</a></li></ul>`,
  )
})

// One search too many for each mark would take minutes.
test(
  "an answer full of open marks neither hangs the window nor exhausts its stack",
  () => {
    // Marks that open and seldom close, quotes and items piled up, and fences that open and close
    // by turns.
    const pieces = [
      "[",
      "[a](",
      "[a](b",
      "** ",
      "a__",
      "~~a",
      "`\n",
      "*a_b",
      ">",
      "> - ",
      "- ",
      "# #",
      "```\n",
      " ",
      "\\",
    ]
    for (const piece of pieces) {
      // About 400,000 characters a time, first behind a heading mark and then from the start of a
      // line, where the piece may open blocks. repeat drops the fraction: three characters give
      // 133,333 repeats.
      parseMarkdown(`# ${piece.repeat(400_000 / piece.length)}x`)
      parseMarkdown(`${piece.repeat(400_000 / piece.length)}x`)
      // Drawing recurses as well: a thousand ">" still nest twenty quotes, which React has to
      // render one inside the other.
      draw(piece.repeat(1000))
    }
  },
  PATIENCE_MS,
)
