/** What a business did on one day, as the cloud service sums it up. */
export interface BranchDayFigures {
  sales: number
  profit: number
  /** In per cent. */
  margin: number
  expenses: number
  /** Sales less expenses. */
  total: number
}

export interface BranchDayRow extends BranchDayFigures {
  companyId: number
  name: string
  /** False for the main business. */
  isBranch?: boolean
}

/** The answer of the cloud service to `GET /dashboard/branches-summary`. */
export interface BranchesDaySummary {
  rows: BranchDayRow[]
  totals: BranchDayFigures
}
