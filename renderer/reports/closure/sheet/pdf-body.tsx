/*
 * Lays out the closure of a day as a sheet of paper: a header with the company, two columns of
 * sections and a footer with what is owed. It gets all its data as props and reads nothing itself.
 * The sections come from the same functions as those on the screen and their rows are drawn by the
 * same ClosureLines; only the headings, the columns and the row for a day without banks are its
 * own.
 */
import { useState } from "react"
import type { CompanyRecord } from "../../../../common/access/business.ts"
import type { DayText } from "../../../../common/business-day.ts"
import { formatDayText, formatInBogota } from "../../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import {
  type ClosureLine,
  type ClosureSection,
  closureSections,
  OWED_NOW,
  owedAsOf,
} from "../../../../common/reports/closure-lines.ts"
import type { DailyClosureReport } from "../../../../common/reports/daily-closure.ts"
import { buildDayBreakdown } from "../../../../common/reports/day-breakdown.ts"
import type { DayPurchases } from "../../../../common/reports/today-summary.ts"
import { ClosureLines } from "../closure-sections.tsx"

/** The closure of a day on one sheet: what came in at the left; sales, outflows and profit at the right. */
export function PdfBody({
  data,
  purchases,
  companyInfo: { name, document_number, address, phone_number },
  date,
}: {
  data: DailyClosureReport
  /**
   * Undefined when the day's summary brought no purchases. The footer then leaves out the debt to
   * suppliers, as it does for a debt of 0.
   */
  purchases: DayPurchases | undefined
  companyInfo: CompanyRecord
  date: DayText
}) {
  // Taken once at mounting, so the header and the footer bear the same minute, however often the
  // sheet is rendered again.
  const [drawnAt] = useState(() => formatInBogota(new Date(), "DD/MM/YYYY · HH:mm"))
  const asOf = owedAsOf(date)
  // The columns below are cut by position: the first two sections go left and the rest go right. A
  // section added or moved in closureSections can therefore land in the other column.
  const sections = closureSections(buildDayBreakdown(data, purchases?.paymentsTotal))
  return (
    <article className="closure-sheet">
      <header>
        <div>
          <h1>{name || "Empresa"}</h1>
          {document_number && <p>NIT {document_number}</p>}
          {address && <p>{address}</p>}
          {phone_number && <p>Tel. {phone_number}</p>}
        </div>
        <div>
          <p className="kicker">Resumen del día</p>
          <h2>{formatDayText(date, "DD [de] MMMM [de] YYYY")}</h2>
          <p>Generado · {drawnAt}</p>
        </div>
      </header>
      <main>
        <Column sections={sections.slice(0, 2)} />
        <Column sections={sections.slice(2)} />
      </main>
      <footer>
        <span>
          {OWED_NOW.byCustomers}: <b>{formatCurrency(data.totalPendingCredits.balance)}</b>
          {purchases && purchases.supplierDebt > 0 && (
            <>
              {` · ${OWED_NOW.toSuppliers}: `}
              <b>{formatCurrency(purchases.supplierDebt)}</b>
            </>
          )}
          {asOf && ` · ${asOf}`}
        </span>
        <span>Documento generado por Tendalix · {drawnAt}</span>
      </footer>
    </article>
  )
}

/**
 * Every line passes through withSomeBank first, so an empty list of banks prints as one row of 0,
 * "Sin especificar", where the screen shows none. Lines of other kinds go through untouched.
 */
const Column = ({ sections }: { sections: ClosureSection[] }) => (
  <div>
    {sections.map(({ id, label, hint, lines, remark }) => (
      <section key={id}>
        <header>
          <h3>{label}</h3>
          <p>{hint}</p>
        </header>
        <ClosureLines lines={lines.map(withSomeBank)} />
        {remark && <p className="remark">{remark}</p>}
      </section>
    ))}
  </div>
)

/** On paper a day without transfers says so. */
const withSomeBank = (line: ClosureLine): ClosureLine =>
  line.kind === "banks" && line.banks.length === 0
    ? { ...line, banks: [{ bankName: "Sin especificar", amount: 0 }] }
    : line
