import type { Content, ContentText, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { clockOf } from "./cell-values.ts"
import { cellsOf, type ExportPayload } from "./export-payload.ts"

const INK = "#0F172A"
const STRONG = "#334155"
const MUTED = "#64748B"
const FAINT = "#94A3B8"
const DIVIDER = "#E2E8F0"
const HEAD_BAND = "#F8FAFC"
const ROW_TINT = "#FBFCFD"

// In points, on US Letter.
const PAGE_WIDTHS = { portrait: 612, landscape: 792 }
const MARGIN = 32
const BOTTOM_MARGIN = 40
const CELL_PADDING = 5

/** Helvetica has the letters of Western Europe only, and prints rubbish for any other. */
const printable = (text: string) =>
  text
    .normalize("NFC")
    .replace(/[^\S\n\u00a0]/g, " ")
    .replace(/[^\n\x20-\x7e\xa0-\xff€…‘’“”•–—™ŒœŠšŽžŸ]/gu, "?")

const line = (text: string, style: Omit<ContentText, "text"> = {}) =>
  ({ ...style, text: printable(text) }) as ContentText

const rule = (width: number, lineWidth: number, lineColor: string): Content => ({
  canvas: [{ type: "line", x1: 0, y1: 0, x2: width, y2: 0, lineWidth, lineColor }],
})

function heading<Row>({ company = {}, title, subtitle }: ExportPayload<Row>, companyName: string): Content {
  const details = [
    company.document_number && `NIT/Doc: ${company.document_number}`,
    company.address,
    [company.phone, company.email].filter(Boolean).join(" · "),
  ]
  return {
    columns: [
      [
        line(companyName, { bold: true, fontSize: 13, marginBottom: 2 }),
        ...details.flatMap((text) => (text ? line(text, { fontSize: 7.5, color: MUTED, marginTop: 2 }) : [])),
      ],
      {
        alignment: "right",
        stack: [
          line("REPORTE", { bold: true, fontSize: 6.5, characterSpacing: 1.5, color: FAINT }),
          line(title, { bold: true, fontSize: 20, marginTop: 4 }),
          subtitle ? line(subtitle, { fontSize: 8.5, color: STRONG, marginTop: 2 }) : [],
        ],
      },
    ],
    columnGap: 16,
    marginBottom: 10,
  }
}

function facts(rowCount: number, now: Date): Content {
  const { day, month, year, hour, minute } = clockOf(now)
  const fact = (caption: string, value: string) => [{ text: caption, bold: true, color: STRONG }, value]
  return {
    columns: [
      { text: fact("Registros: ", String(rowCount)) },
      { text: fact("Generado: ", `${day}/${month}/${year} ${hour}:${minute}`), alignment: "right" },
    ],
    fontSize: 7.5,
    color: MUTED,
    margin: [0, 8, 0, 10],
  }
}

function table<Row>(payload: ExportPayload<Row>, width: number): Content {
  const { columns } = payload
  const weights = columns.map((column) => column.width ?? 1)
  const pointsPerWeight = (width - columns.length * 2 * CELL_PADDING) / weights.reduce((a, b) => a + b, 0)
  const head = columns.map(({ label, align }) =>
    line(label.toUpperCase(), { bold: true, fontSize: 7.5, color: STRONG, alignment: align }),
  )
  const rows = cellsOf(payload).map((cells) =>
    cells.map((cell, index) => line(String(cell), { alignment: columns[index]!.align })),
  )
  return {
    fontSize: 8,
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: weights.map((weight) => weight * pointsPerWeight),
      body: [head, ...rows],
    },
    layout: {
      vLineWidth: () => 0,
      hLineWidth: (index) => (index <= 1 ? 0.75 : 0.25),
      hLineColor: () => DIVIDER,
      fillColor: (row) => (row === 0 ? HEAD_BAND : row % 2 === 0 ? ROW_TINT : null),
      paddingLeft: () => CELL_PADDING,
      paddingRight: () => CELL_PADDING,
      paddingTop: () => 6,
      paddingBottom: () => 4,
    },
  }
}

/** A list as a report ready to print, under the company's letterhead. */
export function DocumentTable<Row>(payload: ExportPayload<Row>, now = new Date()): TDocumentDefinitions {
  const { orientation = "portrait", rows, title } = payload
  const companyName = payload.company?.name?.trim() || "Tendalix"
  const width = PAGE_WIDTHS[orientation] - 2 * MARGIN
  return {
    info: { title: `${title} · ${companyName}`, author: companyName, creator: "Tendalix" },
    pageSize: "LETTER",
    pageOrientation: orientation,
    pageMargins: [MARGIN, MARGIN, MARGIN, BOTTOM_MARGIN],
    defaultStyle: { font: "Helvetica", fontSize: 9, color: INK },
    content: [
      heading(payload, companyName),
      rule(width, 1.5, INK),
      facts(rows.length, now),
      table(payload, width),
      rows.length > 0
        ? []
        : line("Sin registros para exportar.", { alignment: "center", color: MUTED, margin: [0, 40] }),
    ],
    footer: (page, pages) => ({
      stack: [
        rule(width, 0.5, DIVIDER),
        {
          columns: [line(companyName), line(`Página ${page} de ${pages}`, { alignment: "right" })],
          marginTop: 6,
        },
      ],
      fontSize: 7,
      color: FAINT,
      margin: [MARGIN, 9, MARGIN, 0],
    }),
  }
}
