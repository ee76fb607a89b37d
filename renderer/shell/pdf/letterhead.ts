import type { Content, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { line, PDF_COLORS, printable, rule } from "./pdf-parts.ts"

const { ink, strong, muted, faint, divider } = PDF_COLORS

// In points, on US Letter.
const PAGE_WIDTHS = { portrait: 612, landscape: 792 }
const MARGIN = 32
const BOTTOM_MARGIN = 40

export interface Letterhead {
  title: string
  subtitle?: string
  /** The small word above the title. */
  kind?: string
  /** The profile's company fits as it stands. */
  company?: Partial<
    Record<"name" | "document_number" | "address" | "email" | "phone" | "phone_number", string | null>
  > | null
  orientation?: "portrait" | "landscape"
}

function heading({ company, title, subtitle, kind = "REPORTE" }: Letterhead, companyName: string): Content {
  const details = [
    company?.document_number && `NIT/Doc: ${company.document_number}`,
    company?.address,
    [company?.phone ?? company?.phone_number, company?.email].filter(Boolean).join(" · "),
  ]
  return {
    columns: [
      [
        line(companyName, { bold: true, fontSize: 13, marginBottom: 2 }),
        ...details.flatMap((text) => (text ? line(text, { fontSize: 7.5, color: muted, marginTop: 2 }) : [])),
      ],
      {
        alignment: "right",
        stack: [
          line(kind, { bold: true, fontSize: 6.5, characterSpacing: 1.5, color: faint }),
          line(title, { bold: true, fontSize: 20, marginTop: 4 }),
          subtitle ? line(subtitle, { fontSize: 8.5, color: strong, marginTop: 2 }) : [],
        ],
      },
    ],
    columnGap: 16,
    marginBottom: 10,
  }
}

/** A document under the company's letterhead, with numbered pages. `body` is told the width between the margins. */
export function withLetterhead(head: Letterhead, body: (width: number) => Content[]): TDocumentDefinitions {
  const { orientation = "portrait", title } = head
  const companyName = head.company?.name?.trim() || "Tendalix"
  const width = PAGE_WIDTHS[orientation] - 2 * MARGIN
  return {
    info: { title: `${title} · ${companyName}`, author: companyName, creator: "Tendalix" },
    pageSize: "LETTER",
    pageOrientation: orientation,
    pageMargins: [MARGIN, MARGIN, MARGIN, BOTTOM_MARGIN],
    defaultStyle: { font: "Helvetica", fontSize: 9, color: ink },
    content: [heading(head, companyName), rule(width, 1.5, ink), ...body(width)],
    footer: (page, pages) => ({
      stack: [
        rule(width, 0.5, divider),
        {
          columns: [printable(companyName), line(`Página ${page} de ${pages}`, { alignment: "right" })],
          marginTop: 6,
        },
      ],
      fontSize: 7,
      color: faint,
      margin: [MARGIN, 9, MARGIN, 0],
    }),
  }
}
