import { History, Pencil, ShieldCheck, UserRound, Wallet } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { CashAdjustmentModal, useCashAdjustmentStore } from "../../finance/accounts/cash-adjustment-modal.tsx"
import { CashHistory } from "../../finance/cash-register/cash-history.tsx"
import { useCashRegister, useCashRegisterLogs } from "../../finance/cash-register/cash-register-queries.ts"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { initialsOf } from "../../shell/initials.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { useProfile } from "../../shell/profile/profile.ts"
import { userTypeLabel } from "../../shell/profile/user-type-label.ts"
import { getMe } from "./account-service.ts"
import { PersonalInfoForm } from "./personal-info-form.tsx"
import { SecurityForm } from "./security-form.tsx"

/** The owner's own corner: who they are, how they sign in, and the cash in their register. */
export const MyAccountTab = () => (
  <>
    <AccountHeader />
    <Tabs defaultValue="info" className="settings-stack">
      <TabStrip aria-label="Mi cuenta">
        <Tab value="info">
          <UserRound aria-hidden />
          Información
        </Tab>
        <Tab value="cash">
          <History aria-hidden />
          Historial de caja
        </Tab>
      </TabStrip>
      <TabPanel value="info" tabIndex={-1} className="settings-stack">
        <RecordRead read={getMe} text="No se pudo cargar tu cuenta.">
          {(record) => <PersonalInfoForm record={record} />}
        </RecordRead>
        <SecurityForm />
      </TabPanel>
      <TabPanel value="cash" tabIndex={-1}>
        <AccountCashHistory />
      </TabPanel>
    </Tabs>
    <CashAdjustmentModal />
  </>
)

function AccountHeader() {
  const account = useProfile((profile) => profile.userProfile)
  if (!account) return null
  const fullName = `${account.name} ${account.lastname}`.trim()
  return (
    <header className="account-header">
      <i className="avatar" aria-hidden>
        {initialsOf(fullName)}
      </i>
      <div>
        <Cut as="h2" text={fullName} />
        <Cut as="p" text={account.email} />
      </div>
      <Badge tone="primary">
        <ShieldCheck aria-hidden />
        {userTypeLabel(account.type)}
      </Badge>
      <OwnBalance />
    </header>
  )
}

/** The correction reads the balance itself; here it may be unknown, which is never a 0. */
function OwnBalance() {
  const { register, isLoading } = useCashRegister()
  const { openFor } = useCashAdjustmentStore()
  return (
    <Button
      variant="outline"
      title="Ajustar saldo de caja"
      busy={isLoading}
      onClick={() => openFor({ kind: "cash_register", id: 0, name: "Mi caja" })}
    >
      <Wallet aria-hidden />
      Saldo en caja
      <b className={joinClasses("money", register && register.balance < 0 && "is-bad")}>
        {register ? formatCurrency(register.balance) : "---"}
      </b>
      <Pencil aria-hidden />
    </Button>
  )
}

const AccountCashHistory = () => (
  <section className="settings-stack" aria-label="Historial de caja">
    <CashHistory
      movements={useCashRegisterLogs()}
      heading={
        <div>
          <h3 className="font-semibold">Historial de caja</h3>
          <p className="text-muted-foreground text-sm">Los últimos movimientos de la caja</p>
        </div>
      }
    />
  </section>
)
