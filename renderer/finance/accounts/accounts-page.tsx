/*
 * Shows the page of banks or of wallets, with `kind` deciding the wording and the list that is
 * read. The page owns the form store and mounts the dialogs; the loaded list leads either to the
 * dashboard or to an invitation to create the first account. The dashboard holds the chosen id and
 * the date range, which together determine one movements query, and its result feeds both the hero
 * and the movements panel.
 */
import { Plus } from "lucide-react"
import { useEffect, useState } from "react"
import { useLocation, useNavigate } from "react-router"
import { type FormStore, useFormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { type AccountKind, useAccounts } from "../account-service.ts"
import { DrawerChangeDialog } from "../cash-register/drawer-change.tsx"
import { useAccountMovements } from "../movements/movement-queries.ts"
import { MovementsPanel } from "../movements/movements-panel.tsx"
import { useMovementsRange } from "../movements/movements-range.ts"
import { AccountForm } from "./account-form.tsx"
import { AccountHero } from "./account-hero.tsx"
import { ACCOUNT_KINDS, type Account } from "./account-kinds.ts"
import { AccountTransferModal } from "./account-transfer-modal.tsx"
import { CashAdjustmentModal } from "./cash-adjustment-modal.tsx"

/**
 * Two component types over one page: going from one to the other makes React mount a new page, so
 * a chosen account or an open form does not carry over from banks to wallets.
 */
export const Banks = () => <AccountsPage kind="bank" />
export const Wallets = () => <AccountsPage kind="wallet" />

function AccountsPage({ kind }: { kind: AccountKind }) {
  const { title, subtitle, list } = ACCOUNT_KINDS[kind]
  const query = useAccounts(kind)
  const form = useFormStore<Account>()
  const navigate = useNavigate()
  // Another screen can ask for a new account through the router's state, which is null on an
  // ordinary visit, hence the optional chaining.
  const newAccount: string | undefined = useLocation().state?.newAccount
  useEffect(() => {
    if (!newAccount) return
    form.openCreate(undefined, newAccount)
    // Replaces the history entry by one without state; otherwise coming back to it would open the
    // form again. The effect then runs once more with undefined and stops at the check above.
    navigate(".", { replace: true })
  }, [newAccount])
  // The dialogs stand outside `Loaded`, so they do not depend on the list being shown, and the
  // form can also be opened while there are no accounts.
  return (
    <div className="treasury-page">
      <ReportHeader title={title} subtitle={subtitle} />
      <Loaded query={query} what={list} tellsStale waiting={<Loading />}>
        {(accounts) =>
          accounts.length > 0 ? (
            <AccountDashboard kind={kind} accounts={accounts} form={form} />
          ) : (
            <NoAccounts kind={kind} onCreate={() => form.openCreate()} />
          )
        }
      </Loaded>
      <AccountForm kind={kind} store={form} />
      <AccountTransferModal />
      <CashAdjustmentModal />
      {/* At the till its balance tells. */}
      <DrawerChangeDialog
        onSaved={() => toast.fire({ icon: "success", title: "Sencillo registrado en tu caja del P.O.S" })}
      />
    </div>
  )
}

/** One account at a time: the chosen one, or else the newest. */
function AccountDashboard(props: { kind: AccountKind; accounts: readonly Account[]; form: FormStore }) {
  const [chosenId, choose] = useState<number>()
  // Looked up by id on each render, so a reloaded list brings its new figures along, and an id
  // that has left the list falls back to the first account. The `!` holds because the page renders
  // this only for a list that is not empty.
  const selected = props.accounts.find(({ id }) => id === chosenId) ?? props.accounts[0]!
  const period = useMovementsRange()
  // Follows the account in view, so choosing another one or changing the range changes what is
  // queried.
  const movements = useAccountMovements(props.kind, selected.id, period.range)
  return (
    <>
      <AccountHero
        {...props}
        selected={selected}
        onSelect={choose}
        movements={movements}
        periodLabel={period.label}
      />
      <MovementsPanel query={movements} period={period} />
    </>
  )
}

/**
 * The label gives a screen reader something to announce, as the skeletons hold no text.
 */
const Loading = () => (
  <div role="status" aria-label="Cargando cuentas" className="grid gap-4">
    <Skeleton className="h-48" />
    <Skeleton className="h-56" />
  </div>
)

/**
 * The whole card is the button, so what looks like a button inside it is a span: HTML does not
 * allow one button within another.
 */
function NoAccounts({ kind, onCreate }: { kind: AccountKind; onCreate: () => void }) {
  const { icon: Icon, empty } = ACCOUNT_KINDS[kind]
  return (
    <button type="button" className="empty no-accounts" onClick={onCreate}>
      <span className="glyph">
        <Icon aria-hidden />
      </span>
      <strong>{empty.title}</strong>
      {empty.text}
      <span className="btn mt-3">
        <Plus aria-hidden />
        {empty.action}
      </span>
    </button>
  )
}
