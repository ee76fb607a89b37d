import { useMemo, useState } from "react"
import { addStoredMoney } from "../../../../common/amounts.ts"
import type { FixedExpensePeriodView, PayPeriodsBody } from "../../../../common/treasury/fixed-expenses.ts"
import { allocate } from "../../../../common/treasury/period-allocation.ts"
import {
  type CashSourceItem,
  type CashSourceRef,
  findItem,
  useCashSources,
} from "../../sources/cash-sources.ts"

const NONE: ReadonlySet<number> = new Set()

/** The first with money: the own register, a bank, a wallet. */
function defaultSource(sources: CashSourceItem[]) {
  const ordered = ["cash_register", "bank", "wallet"].flatMap((kind) =>
    sources.filter(({ type }) => type === kind),
  )
  return ordered.find(({ balance }) => balance > 0) ?? ordered[0]
}

/** Chosen by itself once, from balances that are up to date, and from then on only by the user. */
function useSource() {
  const { flatItems, isFetching } = useCashSources()
  const [chosen, choose] = useState<CashSourceRef | null>(null)
  if (!chosen && !isFetching && flatItems.length > 0) choose(defaultSource(flatItems)!)
  return [findItem(flatItems, chosen), choose] as const
}

function errorOf(selectedBalance: number, source: CashSourceItem | undefined, amount: number) {
  if (selectedBalance === 0) return "Selecciona al menos un corte con saldo."
  if (!source) return "Selecciona la caja de pago."
  if (amount <= 0) return "El monto debe ser mayor a 0."
  if (amount > selectedBalance) return "El monto excede el saldo de los cortes seleccionados."
  if (amount > source.balance) return "Saldo insuficiente en la caja elegida."
}

/** Everything owed is selected, again whenever the periods change; until it is typed, the amount pays the selection in full. */
export function usePeriodsPaymentForm(periods: readonly FixedExpensePeriodView[]) {
  const [source, setSource] = useSource()
  const [refusal, setRefusal] = useState<string>()

  const [byHand, setByHand] = useState({ periods, leftOut: NONE })
  const leftOut = byHand.periods === periods ? byHand.leftOut : NONE
  const { selected, selectedBalance } = useMemo(() => {
    const selected = periods.filter(({ id, balance }) => balance > 0 && !leftOut.has(id))
    return { selected, selectedBalance: addStoredMoney(selected.map(({ balance }) => balance)) }
  }, [periods, leftOut])

  const [typed, setTyped] = useState<{ amount: number; among: typeof selected }>()
  // Another selection only holds back what was typed: with the periods of before it counts in full again.
  const amount =
    typed?.among === selected ? typed.amount : Math.min(typed?.amount ?? selectedBalance, selectedBalance)
  const error = errorOf(selectedBalance, source, amount)

  return {
    hasPayable: selected.length + leftOut.size > 0,
    isSelected: ({ id, balance }: FixedExpensePeriodView) => balance > 0 && !leftOut.has(id),
    toggleId: (id: number) => setByHand({ periods, leftOut: leftOut.symmetricDifference(new Set([id])) }),
    selectedBalance,
    source,
    setSource,
    amount,
    /** The first change, often a digit added to the offer, is held to the balance. */
    setAmount: (wanted: number) =>
      setTyped({ amount: typed ? wanted : Math.min(wanted, selectedBalance), among: selected }),
    forgetAmount: () => setTyped(undefined),
    allocations: useMemo(() => allocate(amount, selected), [amount, selected]),
    error,
    /** Why the last payment failed. */
    refusal,
    setRefusal,
    toBody: (): PayPeriodsBody | undefined =>
      source && !error
        ? {
            source_type: source.type,
            source_id: source.type === "cash_register" ? undefined : source.id,
            amount,
            period_ids: selected.map(({ id }) => id),
          }
        : undefined,
  }
}

export type PeriodsPayment = ReturnType<typeof usePeriodsPaymentForm>
