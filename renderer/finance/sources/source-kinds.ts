import { Banknote, Landmark, Wallet } from "lucide-react"

const SOURCE_META = {
  cash_register: { label: "Caja", icon: Banknote },
  bank: { label: "Banco", icon: Landmark },
  wallet: { label: "Billetera", icon: Wallet },
}

/** How a recorded payment names where its money came from. Imported rows may hold any kind. */
export const sourceMeta = (type: string) =>
  SOURCE_META[type as keyof typeof SOURCE_META] ?? { label: "Pago", icon: Banknote }
