import { RefreshCw, Wallet } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "../../shell/kit/layers/dialog.tsx"
import { CashRegisterHistoryTable } from "./cash-register-history-table.tsx"
import { useCashRegister, useCashRegisterLogs } from "./cash-register-queries.ts"

/** Not to the chip: a cashier who clicked it was in the search field, and scans on from there. */
const backToOpener = (event: Event) => event.preventDefault()

/** The cash in one's own register; a click shows how it got there. A balance that is not known is never a 0. */
export function CashRegisterDisplay() {
  const { register, isLoading } = useCashRegister()
  const colour = !register
    ? "bg-muted text-muted-foreground"
    : register.balance < 0 && "is-bad bg-destructive/10"
  return (
    <Dialog>
      <DialogTrigger className={joinClasses("cash", colour)} title="Ver historial de caja">
        <Wallet aria-hidden />
        <span className={joinClasses("money", isLoading && "animate-pulse")}>
          {register ? formatCurrency(register.balance) : "---"}
        </span>
      </DialogTrigger>
      <DialogContent onCloseAutoFocus={backToOpener} className="w-220">
        <CashRegisterHistory />
      </DialogContent>
    </Dialog>
  )
}

function CashRegisterHistory() {
  const { data: logs = [], isFetching, error, refetch } = useCashRegisterLogs()
  const plural = logs.length === 1 ? "" : "s"
  return (
    <>
      <div className="flex items-start justify-between pr-8">
        <DialogHeader>
          <DialogTitle>Historial de Caja</DialogTitle>
          <DialogDescription>Movimientos registrados del día</DialogDescription>
        </DialogHeader>
        <Button
          variant="ghost"
          size="icon-sm"
          className="-mt-2"
          title="Actualizar"
          aria-label="Actualizar"
          disabled={isFetching}
          onClick={() => refetch()}
        >
          <RefreshCw aria-hidden className={joinClasses(isFetching && "animate-spin")} />
        </Button>
      </div>
      {error && <Alert variant="destructive">No se pudieron leer los movimientos. {error.message}</Alert>}
      <div className="max-h-[60vh] overflow-y-auto rounded-lg border">
        <CashRegisterHistoryTable logs={logs} isLoading={isFetching} />
      </div>
      {logs.length > 0 && (
        <p className="text-muted-foreground text-sm">
          {logs.length} movimiento{plural} registrado{plural}
        </p>
      )}
    </>
  )
}
