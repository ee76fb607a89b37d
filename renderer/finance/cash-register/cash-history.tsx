import type { UseQueryResult } from "@tanstack/react-query"
import { RefreshCw } from "lucide-react"
import type { ReactNode } from "react"
import type { CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { CashRegisterHistoryTable } from "./cash-register-history-table.tsx"

/** The latest movements of one register under their `heading`, with their count. */
export function CashHistory({
  movements: { data: logs = [], isFetching, error, refetch },
  heading,
  className,
}: {
  movements: Pick<UseQueryResult<CashRegisterLogRow[]>, "data" | "isFetching" | "error" | "refetch">
  heading: ReactNode
  /** Of the line that holds the heading and the refresh button. */
  className?: string
}) {
  const plural = logs.length === 1 ? "" : "s"
  return (
    <>
      <div className={joinClasses("flex items-start justify-between", className)}>
        {heading}
        <Button
          variant="ghost"
          size="icon-sm"
          title="Actualizar"
          aria-label="Actualizar"
          disabled={isFetching}
          onClick={() => refetch()}
        >
          <RefreshCw aria-hidden className={joinClasses(isFetching && "animate-spin")} />
        </Button>
      </div>
      {error && <LoadFailure text="No se pudieron leer los movimientos." error={error} onRetry={refetch} />}
      {(!error || logs.length > 0) && (
        <div className="max-h-[60vh] overflow-y-auto rounded-lg border">
          <CashRegisterHistoryTable logs={logs} isLoading={isFetching} />
        </div>
      )}
      {logs.length > 0 && (
        <p className="text-muted-foreground text-sm">
          {logs.length} movimiento{plural} registrado{plural}
        </p>
      )}
    </>
  )
}
