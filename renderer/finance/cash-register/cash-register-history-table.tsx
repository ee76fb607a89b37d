import { ArrowDown, ArrowUp } from "lucide-react"
import type { CashRegisterMovementType } from "../../../common/enumerations.ts"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"

/** Only old or imported rows have a "CASH_COUNT_DIFFERENCE". */
const CASH_MOVEMENT_LABELS: Record<CashRegisterMovementType | "CASH_COUNT_DIFFERENCE", string> = {
  CASH_RECEIVED: "Efectivo recibido",
  CASH_PAYMENT: "Pago de venta",
  CASH_CHANGE: "Devueltas",
  CREDIT_PAYMENT: "Abono a crédito",
  CREDIT_NOTE_FULL_VOID: "Anulación total",
  CREDIT_NOTE_PARTIAL_VOID: "Anulación parcial",
  DEBIT_NOTE: "Nota débito",
  PAYMENT_REVERSAL: "Reverso de pago",
  EXPENSE: "Gasto de Caja",
  VOID_EXPENSE: "Anulación de gasto",
  PURCHASE_PAYMENT: "Pago de compra",
  REFUND: "Reembolso",
  CASH_TRANSFER_OUT: "Movimiento de Caja",
  CASH_TRANSFER_IN: "Ingreso de Caja",
  ADMIN_ADJUSTMENT: "Ajuste del administrador",
  CASH_OVERAGE: "Sobrante de caja",
  CASH_SHORTAGE: "Faltante de caja",
  CASH_COUNT_DIFFERENCE: "Diferencia en cierre",
  CARRIER_PAYMENT: "Abono a transportista",
  CUSTOMER_ADVANCE: "Anticipo de cliente",
  DELIVERY_PAYMENT: "Pago a domiciliario",
  VOID_DELIVERY_PAYMENT: "Anulación pago a domiciliario",
}

export function CashRegisterHistoryTable({
  logs,
  isLoading,
}: {
  logs: CashRegisterLogRow[]
  isLoading: boolean
}) {
  return (
    <table className="grid-table">
      <thead className="sticky top-0 z-10">
        <tr>
          <th>Fecha / Hora</th>
          <th>Concepto</th>
          <th>Descripción</th>
          <th className="r">Monto</th>
        </tr>
      </thead>
      <tbody>
        {logs.map((log) => (
          <LogRow key={log.id} log={log} />
        ))}
        {logs.length === 0 && (
          <tr className="no-rows">
            <td colSpan={4} className="py-10 text-center text-muted-foreground">
              {isLoading ? "Cargando movimientos..." : "No hay movimientos registrados"}
            </td>
          </tr>
        )}
      </tbody>
    </table>
  )
}

function LogRow({ log }: { log: CashRegisterLogRow }) {
  // Freight leaves the drawer, though its row says that it does not.
  const isInformative = !log.affectsBalance && log.movementType !== "CARRIER_PAYMENT"
  const [Arrow, sign, colour] =
    log.direction === "IN" ? [ArrowDown, "+", "is-good"] : [ArrowUp, "-", "is-bad"]
  return (
    <tr className={joinClasses("whitespace-nowrap", isInformative && "opacity-85")}>
      <td className="text-muted-foreground">{formatInBogota(log.createdAt, "DD-MM-YYYY hh:mm A")}</td>
      <td>
        <span className={joinClasses("flex items-center gap-1.5 font-medium", colour)}>
          <Arrow aria-hidden className="size-4" />
          {CASH_MOVEMENT_LABELS[log.movementType] ?? log.movementType}
          {isInformative && <Badge title="Solo informativo: no cambia el saldo">REF</Badge>}
        </span>
      </td>
      <td className="w-full max-w-0">
        <Cut as="div" text={log.description || "—"} />
      </td>
      <td className={joinClasses("r money font-semibold", colour)}>
        {sign}
        {formatCurrency(log.amount)}
      </td>
    </tr>
  )
}
