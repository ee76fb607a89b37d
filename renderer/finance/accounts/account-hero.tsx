/*
 * Draws the head of the accounts page: the selector, the actions, the balance of the selected
 * account and the totals of the period. It keeps no state of its own. A choice goes up through
 * `onSelect`, and editing or creating goes through the `form` store it is given. Moving or
 * correcting a balance only hands the account to a separate store, whose dialog the accounts page
 * mounts, so this panel needs that page around it.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { ArrowLeftRight, Pencil, Plus, Scale } from "lucide-react"
import { useMemo } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { FinancialMovementRecord } from "../../../common/treasury/bank-accounts.ts"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Select, SelectContent, SelectItem, SelectTrigger } from "../../shell/kit/fields/select.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import type { AccountKind } from "../account-service.ts"
import { totalText } from "../movements/movement-list.tsx"
import { accountDirection, totalsOf } from "../movements/movement-views.ts"
import { ACCOUNT_KINDS, type Account, bankMeta, isBank } from "./account-kinds.ts"
import { useAccountTransferStore } from "./account-transfer-modal.tsx"
import { useCashAdjustmentStore } from "./cash-adjustment-modal.tsx"

/**
 * The inner components get these same props by spreading. `movements` is the whole query and not
 * just its rows, because the summary must tell a running load from one that ended without data.
 */
interface AccountHeroProps {
  kind: AccountKind
  accounts: readonly Account[]
  selected: Account
  onSelect: (id: number) => void
  form: FormStore
  movements: UseQueryResult<FinancialMovementRecord[]>
  periodLabel: string
}

/** Which account is shown, what can be done with it, and how it stands. */
export function AccountHero(props: AccountHeroProps) {
  const { kind, selected, form } = props
  // Of the four actions only the correction depends on the role.
  const { isAdmin } = usePermissions()
  // Both dialogs take this same trio. It carries no balance: each dialog reads that itself when it
  // opens, so a figure that has aged on the page is not used for a transfer or a correction.
  const target = { kind, id: selected.id, name: selected.name }
  return (
    <section className="panel account-hero">
      <header>
        <AccountSelect {...props} />
        <div className="actions">
          <Button variant="outline" onClick={() => useAccountTransferStore.getState().openFor(target)}>
            <ArrowLeftRight aria-hidden />
            Mover saldo
          </Button>
          {isAdmin && (
            <Button
              variant="outline"
              title="Generar movimiento de ajuste (corrección de saldo)"
              onClick={() => useCashAdjustmentStore.getState().openFor(target)}
            >
              <Scale aria-hidden />
              Corregir caja
            </Button>
          )}
          <Button variant="outline" onClick={() => form.openEdit(selected.id)}>
            <Pencil aria-hidden />
            Editar
          </Button>
          <Button onClick={() => form.openCreate()}>
            <Plus aria-hidden />
            Nueva
          </Button>
        </div>
      </header>
      <div className="standing">
        <div className="min-w-0">
          <div className="flex items-center gap-2">
            <Cut as="h2" text={selected.name} />
            {isBank(selected) && selected.available_in_pos && <Badge tone="good">POS activo</Badge>}
          </div>
          <Cut as="p" text={(isBank(selected) && bankMeta(selected)) || ACCOUNT_KINDS[kind].label} />
          <dl className="lead-figure">
            <dt>Saldo disponible</dt>
            <dd>{formatCurrency(selected.balance)}</dd>
          </dl>
        </div>
        <PeriodSummary {...props} />
      </div>
    </section>
  )
}

/**
 * The select works with strings, so ids are turned into text for it and back into numbers before
 * `onSelect`; the page compares ids strictly and would not find "7" where the id is 7. `textValue`
 * names an item by the account alone, as its content also holds bank details and a balance.
 */
function AccountSelect({ kind, accounts, selected, onSelect }: AccountHeroProps) {
  // The icon is renamed because JSX takes a lower-case tag for an HTML element.
  const { icon: Icon, selector } = ACCOUNT_KINDS[kind]
  return (
    <Select value={String(selected.id)} onValueChange={(id) => onSelect(Number(id))}>
      <SelectTrigger aria-label={selector} className="w-80">
        <span className="source">
          <Icon aria-hidden />
          <Cut text={selected.name} />
        </span>
      </SelectTrigger>
      <SelectContent className="source-list min-w-96">
        {accounts.map((account) => (
          <SelectItem key={account.id} value={String(account.id)} textValue={account.name}>
            <span className="source">
              <Icon aria-hidden />
              <span className="cut">
                {account.name}
                {isBank(account) && <Cut as="small" className="font-mono" text={bankMeta(account)} />}
              </span>
              <span className="money">{formatCurrency(account.balance)}</span>
            </span>
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}

/**
 * Adds up the movements of the period by direction. Without data the totals are those of an empty
 * list, so zero here does not prove that nothing moved; `figure` looks at `data` itself to tell
 * the two apart.
 */
function PeriodSummary({ movements: { data, isPending }, periodLabel }: AccountHeroProps) {
  // `data` is the only dependency needed, since `accountDirection` is an import that does not
  // change between renders.
  const { income, expense } = useMemo(() => totalsOf(data ?? [], accountDirection), [data])
  // Only a total above zero takes the colour: with an income of 50000 and an expense of 0, the
  // first gets `is-good` and the second `quiet`. "Sin datos" is quiet too, as its total is 0.
  const figure = (label: string, total: number, tone: string) => ({
    label,
    // A dash would say that nothing moved.
    value: data ? totalText(total) : "Sin datos",
    valueClassName: total > 0 ? tone : "quiet",
  })
  return (
    <div className="period-summary">
      <h3>Resumen · {periodLabel}</h3>
      <StatStrip
        ariaLabel="Totales del periodo"
        isLoading={isPending}
        items={[figure("Ingresos", income, "is-good"), figure("Egresos", expense, "is-bad")]}
      />
    </div>
  )
}
