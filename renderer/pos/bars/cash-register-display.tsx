/*
 * Shows the balance of the register on a button that opens a dialog with its movements. The dialog
 * also offers the drawer's change, if that is kept and the register is known.
 */
import { Wallet } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { CashHistory } from "../../finance/cash-register/cash-history.tsx"
import { useCashRegister, useCashRegisterLogs } from "../../finance/cash-register/cash-register-queries.ts"
import { DrawerChange, useKeepsChange } from "../../finance/cash-register/drawer-change.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "../../shell/kit/layers/dialog.tsx"

/** The cash in one's own register; a click shows how it got there. A balance that is not known is never a 0. */
export function CashRegisterDisplay() {
  const { register, isLoading } = useCashRegister()
  const keepsChange = useKeepsChange()
  // Three cases: an unknown register is muted, a negative balance is marked as bad, and from 0 up
  // the expression is false, which adds no class.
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
      <DialogContent className="w-220">
        <CashRegisterHistory />
        {keepsChange && register && <DrawerChange register={register} />}
      </DialogContent>
    </Dialog>
  )
}

/**
 * A component of its own, so the hook that reads the movements runs when the dialog's content is
 * rendered and not with the button in the bar.
 */
const CashRegisterHistory = () => (
  <CashHistory
    movements={useCashRegisterLogs()}
    className="pr-8"
    heading={
      <DialogHeader>
        <DialogTitle>Historial de Caja</DialogTitle>
        <DialogDescription>Los últimos movimientos de la caja</DialogDescription>
      </DialogHeader>
    }
  />
)
