import type { CreditStatus } from "../../../common/enumerations.ts"

const CREDIT_STATUSES = {
  PENDING: { label: "Pendiente", tone: "due" },
  PARTIAL: { label: "Parcial", tone: "due" },
  PAID: { label: "Pagado", tone: "good" },
} as const satisfies Record<CreditStatus, unknown>

/** What is owed is amber and what is paid green, on every page. What no status tells is still owed. */
export const creditStatusLook = (status: CreditStatus | null | undefined) =>
  CREDIT_STATUSES[status ?? "PENDING"] ?? CREDIT_STATUSES.PENDING
