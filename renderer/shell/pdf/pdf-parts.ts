import type { Content, ContentText } from "pdfmake/interfaces.js"

export const PDF_COLORS = {
  ink: "#0F172A",
  strong: "#334155",
  muted: "#64748B",
  faint: "#94A3B8",
  divider: "#E2E8F0",
  headBand: "#F8FAFC",
  rowTint: "#FBFCFD",
}

/** Helvetica has the letters of Western Europe only, and prints rubbish for any other. */
export const printable = (text: string) =>
  text
    .normalize("NFC")
    .replace(/[^\S\n\u00a0]/g, " ")
    .replaceAll("−", "-")
    .replaceAll("→", "–")
    .replace(/[^\n\x20-\x7e\xa0-\xff€…‘’“”•–—™ŒœŠšŽžŸ]/gu, "?")

/** Any text that somebody typed goes into a document through this. */
export const line = (text: string, style: Omit<ContentText, "text"> = {}) =>
  ({ ...style, text: printable(text) }) as ContentText

export const rule = (width: number, lineWidth: number, lineColor: string): Content => ({
  canvas: [{ type: "line", x1: 0, y1: 0, x2: width, y2: 0, lineWidth, lineColor }],
})
