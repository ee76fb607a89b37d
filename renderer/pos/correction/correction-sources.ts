import { useEffect, useState } from "react"
import { getBanks, getWallets } from "../../finance/account-service.ts"
import { bridge } from "../../shell/bridge.ts"
import type { CorrectionSourceOption } from "./correction-source-store.ts"

interface Sources {
  register?: CorrectionSourceOption
  banks: CorrectionSourceOption[]
  wallets: CorrectionSourceOption[]
}

type Account = Omit<CorrectionSourceOption, "type">

/** A list that the user may not read, or that fails, is simply not offered. */
const optionsOf = async (type: "bank" | "wallet", accounts: Promise<Account[]>) =>
  (await accounts.catch(() => [])).map(({ id, name, balance }) => ({ type, id, name, balance }))

async function readSources(): Promise<Sources> {
  const [cash, banks, wallets] = await Promise.all([
    bridge().cashRegister.getBalance(),
    optionsOf("bank", getBanks()),
    optionsOf("wallet", getWallets()),
  ])
  const register = { type: "cash_register", id: 0, name: "Mi Caja", balance: cash.balance } as const
  return { ...(cash.success && { register }), banks, wallets }
}

/** The accounts with their balances, read at every opening. What cannot be read stays as an earlier opening saw it. */
export function useCorrectionSources(isOpen: boolean) {
  const [sources, setSources] = useState<Sources>({ banks: [], wallets: [] })
  const [isLoading, setIsLoading] = useState(true)

  useEffect(() => {
    if (!isOpen) return
    let isCurrent = true
    readSources()
      .then((read) => setSources((known) => ({ ...known, ...read })))
      .catch((failure) => console.error("Error al cargar fuentes de corrección:", failure))
      .finally(() => isCurrent && setIsLoading(false))
    return () => {
      isCurrent = false
      setIsLoading(true)
    }
  }, [isOpen])

  return { ...sources, isLoading }
}
