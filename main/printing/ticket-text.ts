import { formatInBogota } from "../../common/formats/date-time.ts"
import { formatCurrency } from "../../common/formats/numbers.ts"

/** Columns of 80 mm paper in the normal font, and in the small one. */
export const TICKET_WIDTH = 48
export const TICKET_WIDTH_SMALL = 64

const LOOKALIKES: Record<string, string> = { "‘": "'", "’": "'", "“": '"', "”": '"', "–": "-", "—": "-" }

/**
 * The text as code page 850 can print it. Names and notes come from outside, and a control character in one would
 * be a command to the printer: it could cut the paper or open the cash drawer.
 */
export const printable = (text: string): string =>
  text
    .normalize()
    .replace(/\r\n?/g, "\n")
    .replace(/[^\n -~¡-ÿ]/gu, (sign) => {
      if (/[\p{Cc}\s]/u.test(sign)) return " "
      if (/[\p{M}\p{Cf}]/u.test(sign)) return ""
      return LOOKALIKES[sign] ?? (/^[ -~]+/.exec(sign.normalize("NFKD"))?.[0] || "?")
    })

/** "$ 5.000" */
export const fmtCurrency = (amount: number): string => printable(formatCurrency(amount))

/** "14/05/2026 18:12" */
export const fmtMoment = (moment: Date | string): string => formatInBogota(moment, "DD/MM/YYYY HH:mm")

/** One line with a text at each edge; where both don't fit, the left one gives way. */
export function padTwoColumns(left: string, right: string, width = TICKET_WIDTH): string {
  const end = right.trim()
  const start = left.slice(0, Math.max(0, width - end.length - 1))
  return start + " ".repeat(Math.max(1, width - start.length - end.length)) + end
}
