/** The tabs of the expenses page, as links to it name them: "/dashboard/expenses?tab=fixed". */
export const EXPENSES_TAB_VARIABLE = "variable"
export const EXPENSES_TAB_FIXED = "fixed"
export const DEFAULT_EXPENSES_TAB = EXPENSES_TAB_VARIABLE

export const isExpensesTab = (value: unknown) =>
  value === EXPENSES_TAB_VARIABLE || value === EXPENSES_TAB_FIXED
