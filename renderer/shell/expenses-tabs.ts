/** The tabs of the expenses page, as links to it name them: "/dashboard/expenses?tab=fixed". */
export const EXPENSES_TAB_VARIABLE = "variable"
export const EXPENSES_TAB_FIXED = "fixed"
