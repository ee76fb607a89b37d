/*
 * Reads text and its position out of PDF bytes with regular expressions, relying on the exact
 * layout of the writer that made them. Objects are first indexed by number; from the page,
 * references lead to its fonts and its contents. The fonts turn glyph numbers into letters and
 * widths, with which the drawn pieces are joined into lines.
 */
import { inflateSync } from "node:zlib"

interface PdfLine {
  text: string
  /** Where it ends, in points from the left edge of the page. */
  right: number
}

/** What stands on the first page of a document that embeds its faces, from its bytes: the lines from top to bottom. */
export function readPdf(bytes: Buffer): { width: number; lines: PdfLine[] } {
  const objects = new Map<string, string>()
  // Latin-1 keeps one character per byte, so compressed streams survive as text and unpack can
  // turn them back into bytes.
  for (const [, id, body] of bytes.toString("latin1").matchAll(/(\d+) 0 obj\n(.*?)\nendobj/gs)) {
    objects.set(id!, body!)
  }
  const named = (body: string, name: string) =>
    objects.get(new RegExp(`/${name} \\[?(\\d+) 0 R`).exec(body)![1]!)!
  const unpack = (body: string) =>
    inflateSync(Buffer.from(/\nstream\n(.*)\nendstream/s.exec(body)![1]!, "latin1")).toString("latin1")

  // The line break keeps out the page tree, whose type is "/Pages".
  const page = objects.values().find((body) => body.includes("/Type /Page\n"))!
  const fonts = new Map(
    [...named(page, "Resources").matchAll(/\/(F\d+) (\d+) 0 R/g)].map(([, name, id]) => {
      const font = objects.get(id!)!
      // The position in this list is the glyph number. One glyph may stand for several letters,
      // hence groups of four hex digits.
      const letters = [...unpack(named(font, "ToUnicode")).matchAll(/\[(.*?)\]/g)].flatMap(([, range]) =>
        [...range!.matchAll(/<(\w+)>/g)].map(([, codes]) =>
          String.fromCharCode(...codes!.match(/.{4}/g)!.map((code) => Number.parseInt(code, 16))),
        ),
      )
      const widths = /\/W \[0 \[(.*?)\]/.exec(named(font, "DescendantFonts"))![1]!.split(" ").map(Number)
      return [name!, { letters, widths }]
    }),
  )

  const lines = new Map<number, PdfLine>()
  const words = unpack(named(page, "Contents")).matchAll(
    /1 0 0 1 ([\d.]+) ([\d.]+) Tm.*?\/(F\d+) ([\d.]+) Tf.*?\[(.*?)\] TJ/gs,
  )
  for (const [, x, y, name, size, shown] of words) {
    const { letters, widths } = fonts.get(name!)!
    const signs = [...shown!.matchAll(/<(\w+)>/g)]
      .flatMap(([, codes]) => codes!.match(/.{4}/g)!)
      .map((code) => Number.parseInt(code, 16))
    // Numbers between the pieces move the next one left, in thousandths of the font size, so they
    // are taken off the width.
    const kerning = [...shown!.matchAll(/> (-?[\d.]+)/g)].reduce((sum, [, closer]) => sum + Number(closer), 0)
    const width = signs.reduce((sum, sign) => sum + widths[sign]!, -kerning)
    // Pieces whose heights round to the same point share a line: 700.2 and 699.8 both give 700.
    const line = lines.getOrInsert(Math.round(Number(y)), { text: "", right: Number(x) })
    const gap = Number(x) - line.right > 2 ? " " : ""
    line.text += gap + signs.map((sign) => letters[sign]).join("")
    // With x 100, size 10, widths 500 and 600 and a kerning of 20, the line ends at 100 + 1080 *
    // 10 / 1000 = 110.8.
    line.right = Number(x) + (width * Number(size)) / 1000
  }
  // Heights count from the bottom of the page, so the greatest comes first.
  return {
    width: Number(/\/MediaBox \[0 0 ([\d.]+)/.exec(page)![1]),
    lines: [...lines].sort(([a], [b]) => b - a).map(([, line]) => line),
  }
}
