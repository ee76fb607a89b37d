/*
 * Builds pdfmake definitions for US Letter pages: the issuer and its details at the left, the kind
 * and title at the right, and a numbered footer. `withLetterhead` works out the width between the
 * margins once and hands it to the rule, the footer and the caller's `body`, so that all of them
 * line up. The drawn text of the head and the footer passes through `line` or `printable`, because
 * the font lacks many characters. Nothing is rendered here.
 */
import type { Content, DynamicContent, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { line, PDF_COLORS, printable, rule } from "./pdf-parts.ts"

const { ink, strong, muted, faint, divider } = PDF_COLORS

// In points, on US Letter.
const PAGE_WIDTHS = { portrait: 612, landscape: 792 }
const MARGIN = 32
/**
 * The footer is drawn inside this margin: its 9 points of space, the rule, 6 more points and a
 * line of 7-point text have to fit into the 40.
 */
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

/**
 * Empty values are allowed so that a caller can write `value && text`; `documentHead` leaves out
 * the line for each of them.
 */
type Texts = readonly (string | false | null | undefined)[]

/** Who issues a document at the left, with its small print; what it is at the right. */
export const documentHead = ({
  issuer,
  details,
  kind,
  title,
  titleSize = 20,
  under = [],
}: {
  issuer: string
  details: Texts
  kind: string
  title: string
  titleSize?: number
  under?: Content
}): Content => ({
  columns: [
    [
      line(issuer, { bold: true, fontSize: 13, marginBottom: 2 }),
      ...details.flatMap((text) => (text ? line(text, { fontSize: 7.5, color: muted, marginTop: 2 }) : [])),
    ],
    {
      alignment: "right",
      stack: [
        line(kind, { bold: true, fontSize: 6.5, characterSpacing: 1.5, color: faint }),
        line(title, { bold: true, fontSize: titleSize, marginTop: 4 }),
        under,
      ],
    },
  ],
  columnGap: 16,
  marginBottom: 10,
})

/** The company's name and the page's number. */
export const numberedFooter =
  (companyName: string, width: number, margin: number): DynamicContent =>
  (page, pages) => ({
    stack: [
      rule(width, 0.5, divider),
      {
        columns: [printable(companyName), line(`Página ${page} de ${pages}`, { alignment: "right" })],
        marginTop: 6,
      },
    ],
    fontSize: 7,
    color: faint,
    margin: [margin, 9, margin, 0],
  })

/**
 * `||` rather than `??`, so that a name of nothing but spaces, which is empty once trimmed, gets
 * the fallback too.
 */
export const companyNameOf = (company: Letterhead["company"]) => company?.name?.trim() || "Tendalix"

/** A document under the company's letterhead, with numbered pages. `body` is told the width between the margins. */
export function withLetterhead(
  { company, title, subtitle, kind = "REPORTE", orientation = "portrait" }: Letterhead,
  body: (width: number) => Content[],
): TDocumentDefinitions {
  const companyName = companyNameOf(company)
  // Upright this is 612 − 2 × 32 = 548 points, and 792 − 64 = 728 in landscape.
  const width = PAGE_WIDTHS[orientation] - 2 * MARGIN
  // `phone_number` is used only where `phone` is null or undefined. With neither a phone nor an
  // email the joined text is empty, and its line is dropped.
  const head = documentHead({
    issuer: companyName,
    details: [
      company?.document_number && `NIT/Doc: ${company.document_number}`,
      company?.address,
      [company?.phone ?? company?.phone_number, company?.email].filter(Boolean).join(" · "),
    ],
    kind,
    title,
    under: subtitle ? line(subtitle, { fontSize: 8.5, color: strong, marginTop: 2 }) : [],
  })
  // The font named in `defaultStyle` also decides what `renderPdf` loads: with any other name it
  // would load the Roboto files instead.
  return {
    info: { title: `${title} · ${companyName}`, author: companyName, creator: "Tendalix" },
    pageSize: "LETTER",
    pageOrientation: orientation,
    pageMargins: [MARGIN, MARGIN, MARGIN, BOTTOM_MARGIN],
    defaultStyle: { font: "Helvetica", fontSize: 9, color: ink },
    content: [head, rule(width, 1.5, ink), ...body(width)],
    footer: numberedFooter(companyName, width, MARGIN),
  }
}
