/*
 * Loads the balances of registers, banks and wallets, and turns them into figures that a screen
 * can draw. The query hook delivers the raw snapshot, by a route that depends on the mode. The
 * summary is a pure function of that snapshot and the excluded kinds, so a toggle recalculates it
 * without a new request. The exported types are read off its result, so a change of its shape
 * reaches the components at compile time.
 */
import { useQuery } from "@tanstack/react-query"
import { Coins, Landmark, Wallet } from "lucide-react"
import { Decimal, sum } from "../../../common/amounts.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import type { CashAccountsSnapshot } from "../../../common/treasury/cash-accounts.ts"
import { bridge } from "../../shell/bridge.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

/** The cloud service has no route for the accounts alone: they come with its summary of the day. */
async function getCashAccounts() {
  // Both branches end in the same shape, so callers need not know the mode.
  if ((await bridge().config.getMode()) !== "cloud") {
    return payloadOf(api.get<CashAccountsSnapshot>("/treasury/accounts"))
  }
  return (await payloadOf(api.get<{ cashAccounts: CashAccountsSnapshot }>("/dashboard/today"))).cashAccounts
}

export const useTreasuryAccounts = () =>
  useQuery({ queryKey: ["treasury", "accounts"], queryFn: getCashAccounts })

/**
 * "as const" keeps each list name a literal, which lets it index both the snapshot and its totals.
 * The order here is also that of the groups and of excludedLabels.
 */
const KINDS = [
  { kind: "cash_register", list: "cashRegisters", label: "Cajeros", icon: Coins, tone: "good" },
  { kind: "bank", list: "banks", label: "Bancos", icon: Landmark, tone: "info" },
  { kind: "wallet", list: "wallets", label: "Billeteras", icon: Wallet, tone: "violet" },
] as const

/**
 * The accounts by kind, and the money in the kinds that count. Shares are per cent of all the money,
 * whatever is excluded.
 */
export function summarize(snapshot: CashAccountsSnapshot, excluded: readonly MoneySourceType[]) {
  const { totals } = snapshot
  // With 100 of 400 this gives 25. A grand total of zero or less gives 0, as a division by it
  // would yield infinity or turned signs.
  const share = (amount: number) =>
    totals.grand > 0 ? new Decimal(amount).times(100).div(totals.grand).toNumber() : 0
  const groups = KINDS.map(({ list, ...look }) => ({
    ...look,
    isIncluded: !excluded.includes(look.kind),
    total: totals[list],
    share: share(totals[list]),
    accounts: snapshot[list].map((account) => ({
      id: account.id,
      name: "userName" in account ? account.userName : account.name,
      meta: "accountNumber" in account ? String(account.accountNumber ?? "") : "",
      balance: account.balance,
      employee: ("employee" in account && account.employee) || undefined,
      share: share(account.balance),
    })),
  }))
  // Excluded kinds still count in accountCount; they add 0 to includedTotal.
  return {
    groups,
    accountCount: groups.reduce((count, { accounts }) => count + accounts.length, 0),
    includedTotal: sum(groups.map(({ isIncluded, total }) => (isIncluded ? total : 0))).toNumber(),
    excludedLabels: groups.filter(({ isIncluded }) => !isIncluded).map(({ label }) => label),
  }
}

export type TreasuryFigures = ReturnType<typeof summarize>
export type AccountGroup = TreasuryFigures["groups"][number]
