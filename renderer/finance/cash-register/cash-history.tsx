import type { UseQueryResult } from "@tanstack/react-query"
import type { ReactNode } from "react"
import { formatCount } from "../../../common/formats/numbers.ts"
import type { CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { CashRegisterHistoryTable } from "./cash-register-history-table.tsx"

/** The latest movements of one register under their `heading`, with their count. */
export function CashHistory({
  movements,
  heading,
  className,
}: {
  movements: UseQueryResult<CashRegisterLogRow[]>
  heading: ReactNode
  /** Of the line that holds the heading and the refresh button. */
  className?: string
}) {
  const table = (logs: CashRegisterLogRow[]) => (
    <>
      <div className="max-h-[60vh] overflow-y-auto rounded-lg border">
        <CashRegisterHistoryTable logs={logs} isLoading={movements.isLoading} />
      </div>
      {logs.length > 0 && (
        <p className="text-muted-foreground text-sm">
          {formatCount(logs.length, "movimiento registrado", "movimientos registrados")}
        </p>
      )}
    </>
  )
  return (
    <>
      <div className={joinClasses("flex items-start justify-between", className)}>
        {heading}
        <RefreshButton
          reads={["cash-register-logs", "employee-cash-logs"]}
          variant="ghost"
          size="icon-sm"
          title="Actualizar"
          aria-label="Actualizar"
        >
          {null}
        </RefreshButton>
      </div>
      <Loaded query={movements} text="No se pudieron leer los movimientos." tellsStale waiting={table([])}>
        {table}
      </Loaded>
    </>
  )
}
