import { ChevronRight, CircleCheck, HandCoins, X } from "lucide-react"
import type { CustomerTicket } from "../../../../common/access/customers.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { DebtPaymentDialog, openDebtPayment } from "../../../customers/debt-payment.tsx"
import { creditStatusLook } from "../../../shell/documents/credit-statuses.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { type ViewMode, ViewModeToggle2 } from "../../../shell/kit/sections/view-mode-toggle.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { formatDate } from "../../../tickets/ticket-dates.ts"
import { customerDisplayName, type ViewedCustomer } from "../viewed-customer.ts"
import { useCustomerCredits } from "./use-customer-credits.ts"

export function CustomerCreditsView({
  customerId,
  customerName,
  currentMode,
  onSelectMode,
  onOpenCredit,
  onClose,
}: ViewedCustomer & {
  currentMode: ViewMode
  onSelectMode(mode: ViewMode): void
  onOpenCredit(invoiceId: number): void
  onClose(): void
}) {
  const pending = useCustomerCredits(customerId)
  const { canChargeOrders } = usePermissions()
  const name = customerDisplayName(customerName)
  return (
    <div className="customer-view">
      <header>
        <span className="tile due rounded-full">
          <HandCoins aria-hidden />
        </span>
        <div className="heading">
          <h3>Créditos pendientes</h3>
          <Cut as="p" text={name} />
        </div>
        <ViewModeToggle2 value={currentMode} onChange={onSelectMode} />
        <IconButton icon={X} label="Cerrar" onClick={onClose} />
      </header>
      {pending.data && (
        <p className="owed-band">
          Saldo total adeudado{" "}
          <strong className="money is-due">{formatCurrency(pending.data.totalOwed)}</strong>
          {canChargeOrders && pending.data.totalOwed > 0 && (
            <Button variant="success" onClick={() => openDebtPayment({ id: customerId, name })}>
              Recibir pago
            </Button>
          )}
        </p>
      )}
      <DebtPaymentDialog />
      <div className="list">
        <Loaded
          query={pending}
          text="No se pudieron cargar los créditos."
          tellsStale
          failed={(notice) => <div className="p-4">{notice}</div>}
          waiting={
            <div className="empty" role="status">
              <Spinner className="mb-2 size-6" />
              Cargando créditos…
            </div>
          }
        >
          {({ credits }) =>
            credits.length === 0 ? (
              <ReportEmptyState icon={CircleCheck} title="Este cliente no tiene créditos pendientes" />
            ) : (
              credits.map((credit) => <CreditEntry key={credit.id} credit={credit} onOpen={onOpenCredit} />)
            )
          }
        </Loaded>
      </div>
    </div>
  )
}

function CreditEntry({ credit, onOpen }: { credit: CustomerTicket; onOpen(invoiceId: number): void }) {
  const { label, tone } = creditStatusLook(credit.creditStatus)
  return (
    <button type="button" className="credit-entry" onClick={() => onOpen(credit.id)}>
      <span className="grid min-w-0 flex-1 gap-0.5">
        <span className="flex items-center gap-2">
          <strong>{credit.invoiceNumber}</strong>
          <Badge tone={tone}>{label}</Badge>
        </span>
        <small className="quiet">
          {formatDate(credit.createdAt)} · Total {formatCurrency(credit.creditTotal)}
          {credit.creditPaid > 0 && ` · Abonado ${formatCurrency(credit.creditPaid)}`}
        </small>
      </span>
      <span className="figures">
        <small className="quiet">Saldo</small>
        <strong className="money is-due text-lg">{formatCurrency(credit.creditBalance)}</strong>
      </span>
      <ChevronRight aria-hidden className="quiet size-4" />
    </button>
  )
}
