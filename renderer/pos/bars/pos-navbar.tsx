/*
 * Draws the till's upper bar: cash, user, the states of the cart, the day's quota and the buttons
 * for customer, expense, closure and refresh. Permissions and the profile decide what is shown,
 * and a part that is still undecided keeps its place unseen. The closure button opens its dialog
 * through a store, while the dialog itself is mounted here and gets readUnchargedOrders for its
 * remark.
 */
import { LockKeyhole, Pencil, Receipt, RefreshCw, User, Users, X } from "lucide-react"
import { CashClosureModal } from "../../finance/cash-register/cash-closure-modal.tsx"
import { useCashClosureStore } from "../../finance/cash-register/cash-closure-store.ts"
import { DrawerChangeDialog } from "../../finance/cash-register/drawer-change.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useProfile } from "../../shell/profile/profile.ts"
import { shownTicketNumber } from "../../tickets/ticket-labels.ts"
import { AgentOrderChip } from "../agent-order/agent-order-chip.tsx"
import { ExpenseAnswer } from "../expense/pos-expense.tsx"
import { usePOSStore } from "../pos-store.ts"
import { whenSaved } from "../when-saved.ts"
import { CashRegisterDisplay } from "./cash-register-display.tsx"
import { DailyQuotaProgress } from "./daily-quota-progress.tsx"
import { readUnchargedOrders } from "./uncharged-orders.tsx"

/** Reads again everything that the window holds. Catalogue, customers and banks are always among what is read at once. */
function usePOSFullRefresh() {
  // The same flag spins the icon and disables the button, so a refresh can't be started again by
  // it while one runs.
  const [isRefreshing, run] = useRunning()
  // A read that fails keeps its own error and its last data; this never rejects.
  return { refresh: () => run(() => queryClient.invalidateQueries()), isRefreshing }
}

export function POSNavbar({
  isProfileAsked,
  onOpenCustomerSelector,
  onOpenExpenseForm,
}: {
  /** Before that nobody knows which buttons there will be. */
  isProfileAsked: boolean
  onOpenCustomerSelector(): void
  onOpenExpenseForm(): void
}) {
  // The expense and closure buttons have three states. Without a profile they are rendered but
  // invisible, with a profile that may charge orders they are shown, and with one that may not
  // they are left out.
  const { canViewCash, canAccessSettings, canChargeOrders } = usePermissions()
  // Missing parts become empty strings and trim removes the space between them, so a user without
  // either name gives "" and no name is drawn. The result is a string, which compares by value
  // between renders.
  const fullName = useProfile(({ userProfile: user }) => `${user?.name ?? ""} ${user?.lastname ?? ""}`.trim())
  // Kept apart from isProfileAsked: the profile may have been asked for and still be null. Then
  // the customer button is visible, while expense and closure just hold their places.
  const hasProfile = useProfile(({ userProfile }) => userProfile !== null)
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
      <div className="relative flex-1 self-stretch content-center">
        {canAccessSettings && <DailyQuotaProgress />}
        <ExpenseAnswer />
      </div>
      {/* Each button has its place from the start: a press must not find another one there. */}
      <div className={joinClasses("contents", !isProfileAsked && "invisible")}>
        <IconButton
          icon={Users}
          label="Seleccionar cliente"
          title="Seleccionar cliente (Ctrl)"
          variant="outline"
          size="icon"
          onClick={onOpenCustomerSelector}
        />
        {(canChargeOrders || !hasProfile) && (
          <div className={joinClasses("contents", !hasProfile && "invisible")}>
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
          </div>
        )}
      </div>
      <IconButton
        icon={RefreshCw}
        label="Actualizar POS"
        size="icon"
        className={isRefreshing ? "[&>svg]:animate-spin" : undefined}
        disabled={isRefreshing}
        onClick={refresh}
      />
      <DrawerChangeDialog />
      <CashClosureModal readRemark={readUnchargedOrders} />
    </nav>
  )
}

/**
 * Marks that the cart belongs to a saved ticket and tells whether it is an order or a sale. The X
 * hands clearEditMode to whenSaved instead of calling it directly, so whenSaved decides when the
 * edit is dropped.
 */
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
        onClick={() => whenSaved(usePOSStore.getState().clearEditMode)}
      >
        <X aria-hidden />
      </button>
    </span>
  )
}
