import { useEffect, useState } from "react"
import type { CompanyRecord } from "../../../../common/access/business.ts"
import { businessToday, type DayText } from "../../../../common/business-day.ts"
import type { DailyClosureReport } from "../../../../common/reports/daily-closure.ts"
import type { DayPurchases } from "../../../../common/reports/today-summary.ts"
import { bridge } from "../../../shell/bridge.ts"
import { useWindowParameters } from "../../../shell/child-window/window-parameters.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { getDailyClosure, getDaySummary } from "../closure-queries.ts"
import rules from "./closure-sheet.css?raw"
import { PdfBody } from "./pdf-body.tsx"

/** Drawing the sheet, its fonts included, must be over when the page is printed. */
const DRAWN_MS = 600

interface Sheet {
  date: DayText
  data: DailyClosureReport
  companyInfo: CompanyRecord
  purchases: DayPurchases | undefined
}

const readSheet = async (date: DayText): Promise<Sheet> => {
  const [data, companyInfo, day] = await Promise.all([
    getDailyClosure(date),
    payloadOf(api.get<CompanyRecord>("/companies")),
    getDaySummary(date),
  ])
  return { date, data, companyInfo, purchases: day.purchases }
}

/** Stands in a hidden window, which becomes the PDF of a day's closure once this page says that it is ready. */
export function PdfDailyClosure() {
  const date = useWindowParameters().text("date") || businessToday()
  const [sheet, setSheet] = useState<Sheet>()

  useEffect(() => {
    let isAwaited = true
    readSheet(date).then(
      (read) => isAwaited && setSheet(read),
      // Nobody sees this window: the export waits for a while and then tells its user.
      (error) => console.error("Error al cargar datos del PDF:", error),
    )
    return () => {
      isAwaited = false
    }
  }, [date])

  useEffect(() => {
    if (!sheet) return
    const drawing = setTimeout(() => bridge().print.ready(), DRAWN_MS)
    return () => clearTimeout(drawing)
  }, [sheet])

  return (
    <div className="sheet-page">
      <PdfStyles />
      {sheet && <PdfBody {...sheet} />}
    </div>
  )
}

const PdfStyles = () => <style>{rules}</style>
