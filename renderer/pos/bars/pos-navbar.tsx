import { useQueryClient } from "@tanstack/react-query"
import { LockKeyhole, Pencil, Receipt, RefreshCw, User, Users, X } from "lucide-react"
import { useState } from "react"
import { CashClosureModal } from "../../finance/cash-register/cash-closure-modal.tsx"
import { useCashClosureStore } from "../../finance/cash-register/cash-closure-store.ts"
import { CashRegisterDisplay } from "../../finance/cash-register/cash-register-display.tsx"
import { DailyQuotaProgress } from "../../finance/cash-register/daily-quota-progress.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useProfileStore } from "../../shell/profile/profile-store.ts"
import { shownTicketNumber } from "../../tickets/ticket-labels.ts"
import { AgentOrderChip } from "../agent-order/agent-order-chip.tsx"
import { usePOSStore } from "../pos-store.ts"

/** Reads again everything that the window holds. Catalogue, customers and banks are always among what is read at once. */
function usePOSFullRefresh() {
  const client = useQueryClient()
  const [isRefreshing, setIsRefreshing] = useState(false)
  const refresh = async () => {
    setIsRefreshing(true)
    // A read that fails keeps its own error and its last data; this never rejects.
    await client.invalidateQueries()
    setIsRefreshing(false)
  }
  return { refresh, isRefreshing }
}

export function POSNavbar({
  onOpenCustomerSelector,
  onOpenExpenseForm,
}: {
  onOpenCustomerSelector(): void
  onOpenExpenseForm(): void
}) {
  const { canViewCash, canAccessSettings, canChargeOrders } = usePermissions()
  const fullName = useProfileStore(({ userProfile: user }) =>
    `${user?.name ?? ""} ${user?.lastname ?? ""}`.trim(),
  )
  const { refresh, isRefreshing } = usePOSFullRefresh()
  return (
    <nav className="till-nav">
      {canViewCash && <CashRegisterDisplay />}
      {fullName && (
        <span className="who">
          <User aria-hidden />
          <Cut text={fullName} />
        </span>
      )}
      <EditBadge />
      <AgentOrderChip />
      <div className="flex-1">{canAccessSettings && <DailyQuotaProgress />}</div>
      <Button
        variant="outline"
        size="icon"
        title="Seleccionar cliente (Ctrl)"
        aria-label="Seleccionar cliente"
        onClick={onOpenCustomerSelector}
      >
        <Users aria-hidden />
      </Button>
      {canChargeOrders && (
        <>
          <Button variant="outline" title="Crear gasto (Ctrl+G)" onClick={onOpenExpenseForm}>
            <Receipt aria-hidden />
            Gasto
          </Button>
          <Button
            variant="outline"
            title="Cierre de caja"
            onClick={() => useCashClosureStore.getState().openModal()}
          >
            <LockKeyhole aria-hidden />
            Cierre de Caja
          </Button>
        </>
      )}
      <Button
        variant="ghost"
        size="icon"
        title="Actualizar POS"
        aria-label="Actualizar POS"
        disabled={isRefreshing}
        onClick={refresh}
      >
        <RefreshCw className={isRefreshing ? "animate-spin" : undefined} aria-hidden />
      </Button>
      <CashClosureModal />
    </nav>
  )
}

function EditBadge() {
  const ticket = usePOSStore((store) => store.editingTicket)
  if (!ticket) return null
  return (
    <span className="till-state is-due" role="status">
      <Pencil aria-hidden />
      <Cut text={`Editando: ${shownTicketNumber(ticket)}`} />
      <Badge tone="due">{ticket.ticketType === "ORDER" ? "Pedido" : "Venta"}</Badge>
      <button
        type="button"
        title="Cancelar edición"
        aria-label="Cancelar edición"
        onClick={usePOSStore.getState().clearEditMode}
      >
        <X aria-hidden />
      </button>
    </span>
  )
}
