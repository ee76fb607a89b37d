import { History } from "lucide-react"
import { CashHistory } from "../../finance/cash-register/cash-history.tsx"
import { HeadingText } from "../settings-card.tsx"
import { type EmployeePanelProps, useEmployeeCashLogs } from "./employee-service.ts"

export const EmployeeCashHistoryPanel = ({ employee: { id, name } }: EmployeePanelProps) => (
  <CashHistory
    movements={useEmployeeCashLogs(id)}
    heading={
      <div className="flex gap-3">
        <i className="tile info" aria-hidden>
          <History />
        </i>
        <HeadingText title="Historial de caja" description={`Movimientos de la caja de ${name}`} />
      </div>
    }
  />
)
