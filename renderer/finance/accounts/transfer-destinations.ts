import type { TransferDestination } from "../../../common/treasury/cash-close.ts"
import type { DestinationGroup } from "../sources/destination-select.tsx"

const MAIN = "Negocio Principal"
const KINDS = { user: "Caja de usuario", wallet: "Billetera", bank: "Banco" }

const mainKind = ({ type }: TransferDestination) => KINDS[type === "bank" ? type : "wallet"]

export const destinationKind = (destination: TransferDestination) =>
  destination.scope === "main" ? `${MAIN} · ${mainKind(destination)}` : KINDS[destination.type]

/** This business's own accounts by kind; then, for a branch, those of the main business. */
export function groupDestinations(destinations: readonly TransferDestination[]): DestinationGroup[] {
  const { user, wallet, bank, main } = Object.groupBy(destinations, ({ scope, type }) =>
    scope === "main" ? scope : type,
  )
  return [
    { label: "Cajas de Usuarios", members: user },
    { label: "Billeteras", members: wallet },
    { label: "Bancos", members: bank },
    {
      label: `${MAIN} · ${main?.[0]?.company_name || MAIN}`,
      members: main,
      nameOf: (destination) => `${destination.name} (${mainKind(destination)})`,
    },
  ]
}
