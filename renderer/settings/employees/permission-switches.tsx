import { ChartLine, HandCoins, ShoppingCart, Wallet } from "lucide-react"
import type { EmployeeRecord, ListedRole } from "../../../common/access/staff.ts"
import type { PermissionKey } from "../../../common/permission-keys.ts"
import { SwitchRow } from "../../shell/forms/form-fields.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { CHARGING_RIGHT } from "../roles/permission-catalog.ts"
import { SwitchCard, useSavedChoice } from "../switch-card.tsx"
import {
  type EmployeePanelProps,
  keysOf,
  type ProfitSwitches,
  updateCashVisibility,
  updateChargePermission,
  updateProfitVisibility,
} from "./employee-service.ts"

interface SwitchesProps {
  employee: EmployeeRecord
  /** Why nobody here can move them. */
  unavailable: string | undefined
}

/** What an employee sees at the till beyond their role. Each switch saves at once. */
export function PermissionSwitches({ employee, role, readOnly }: EmployeePanelProps) {
  const { isAdmin } = usePermissions()
  const unavailable = readOnly
    ? "El empleado está archivado."
    : isAdmin
      ? undefined
      : "Solo el propietario puede cambiarlo."
  return (
    <>
      <ProfitCard employee={employee} unavailable={unavailable} keys={keysOf(employee, role)} />
      <SwitchCard
        icon={Wallet}
        title="Ver el saldo de su caja"
        whenOn="En el punto de venta ve cuánto dinero hay en su caja."
        whenOff="El punto de venta no le muestra el saldo de su caja, salvo al registrar un gasto, cerrar la caja o editar una venta cobrada."
        isOn={employee.can_view_cash}
        unavailable={unavailable}
        save={async (isOn) => void (await updateCashVisibility(employee.id, isOn))}
      />
      <ChargeCard employee={employee} unavailable={unavailable} mayByRole={chargesByRole(role)} />
    </>
  )
}

const PROFIT_SHOWN =
  "Muestra la ganancia y el margen en las ventas del día, los tickets y el historial de cada cliente. Cambia también los dos interruptores de «Al vender»."

/** They show profits and costs to everybody who may open them. */
const PAGES_WITH_PROFIT: readonly [PermissionKey, string][] = [
  ["canAccessDashboard", "Inicio"],
  ["canAccessInventory", "Productos"],
  ["canAccessComparativeReport", "Comparativa"],
  ["canAccessDailyClosureReport", "Resumen"],
  ["canAccessCashierReport", "Cajeros"],
]

const inWords = new Intl.ListFormat("es-CO")

/** The main switch turns its two children with it, so the three wait for each other. */
function ProfitCard({ employee, unavailable, keys }: SwitchesProps & { keys: readonly PermissionKey[] }) {
  const { value, isSaving, choose } = useSavedChoice<Partial<ProfitSwitches>>(
    {},
    async (switches) => void (await updateProfitVisibility(employee.id, switches)),
  )
  const { can_view_profit, can_view_product_margin, can_view_product_profit } = { ...employee, ...value }
  const disabled = isSaving || unavailable !== undefined
  const pages = PAGES_WITH_PROFIT.filter(([key]) => keys.includes(key)).map(([, page]) => page)
  return (
    <SwitchCard
      icon={ChartLine}
      title="Ver ganancias"
      whenOn={PROFIT_SHOWN}
      whenOff={
        pages.length === 0
          ? PROFIT_SHOWN
          : `${PROFIT_SHOWN} En ${inWords.format(pages)} ve ganancias siempre, por sus permisos.`
      }
      isOn={can_view_profit}
      isBusy={isSaving}
      unavailable={unavailable}
      save={async (isOn) =>
        void (await choose({
          can_view_profit: isOn,
          can_view_product_margin: isOn,
          can_view_product_profit: isOn,
        }))
      }
    >
      <CollapsibleSection
        icon={ShoppingCart}
        title="Al vender"
        subtitle="En el carrito y al elegir un producto"
      >
        <SwitchRow
          className="py-2.5"
          title="Margen de cada producto"
          checked={can_view_product_margin}
          disabled={disabled}
          onCheckedChange={(isOn) => choose({ can_view_product_margin: isOn })}
        />
        <SwitchRow
          className="py-2.5"
          title="Ganancia de cada producto"
          checked={can_view_product_profit}
          disabled={disabled}
          onCheckedChange={(isOn) => choose({ can_view_product_profit: isOn })}
        />
      </CollapsibleSection>
    </SwitchCard>
  )
}

const BY_ROLE_ONLY = `Lo da un rol con «${CHARGING_RIGHT}»: elígelo en Acceso.`

const chargesByRole = (role: ListedRole | undefined) => role?.permissions.includes("canViewAllSales") ?? false

function ChargeCard({ employee, unavailable, mayByRole }: SwitchesProps & { mayByRole: boolean }) {
  const isCloud = useIsCloudMode()
  return (
    <SwitchCard
      icon={HandCoins}
      title="Cobrar pedidos"
      whenOn="Puede cobrar los pedidos pendientes."
      whenOff="Toma pedidos, y otra persona los cobra."
      isOn={mayByRole || (isCloud && employee.can_charge_orders === true)}
      unavailable={mayByRole ? "Su rol ya lo permite." : isCloud ? unavailable : BY_ROLE_ONLY}
      save={async (isOn) => void (await updateChargePermission(employee.id, isOn))}
    />
  )
}
