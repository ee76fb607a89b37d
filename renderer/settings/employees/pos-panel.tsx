import { ArrowDown, ArrowUp, PiggyBank, Scale } from "lucide-react"
import { useWatch } from "react-hook-form"
import { z } from "zod"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { computeAdjustment, proposedBalance } from "../../finance/accounts/adjustment.ts"
import { bridge } from "../../shell/bridge.ts"
import { NumberField, TextField } from "../../shell/forms/form-fields.tsx"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { getEmployee } from "../../shell/staff/employees.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import {
  adjustEmployeeCashBalance,
  type EmployeePanelProps,
  updateEmployeeCashBase,
} from "./employee-service.ts"
import { PermissionSwitches } from "./permission-switches.tsx"

/** The register of an employee, and what its holder may see and do at the till. */
export const EmployeePOSPanel = ({ employee, role, readOnly }: EmployeePanelProps) => (
  <>
    <FreshRead read={() => getEmployee(employee.id)} what="la caja del empleado">
      {(stored) => (
        <>
          <BaseForm stored={stored} readOnly={readOnly} />
          <AdjustForm stored={stored} balance={employee.cash_balance} readOnly={readOnly} />
        </>
      )}
    </FreshRead>
    <PermissionSwitches employee={employee} role={role} readOnly={readOnly} />
  </>
)

const money = { prefix: "$ ", placeholder: "$ 0", decimalScale: 2 }

const baseSchema = z.object({ base_amount: z.number("Escribe la base de la caja") })

const BaseForm = ({
  stored: { id, base_amount },
  readOnly,
}: {
  stored: EmployeeRecord
  readOnly: boolean
}) => (
  <SettingsCard
    icon={PiggyBank}
    title="Base de caja"
    description="El efectivo que queda en la caja después de cada cierre."
  >
    <SettingsForm
      schema={baseSchema}
      startValues={{ base_amount }}
      save={async (values) => {
        const { message } = await updateEmployeeCashBase(id, values.base_amount)
        await bridge().dialog.alert(
          message || "Base de caja actualizada correctamente",
          "info",
          "Base actualizada",
        )
        return values
      }}
      failed="No se pudo actualizar la base de caja"
      failsInPlace
      savesUnchanged
      submitLabel="Guardar base"
      disabled={readOnly}
      className="two-columns"
    >
      <NumberField name="base_amount" label="Base de caja" {...money} />
    </SettingsForm>
  </SettingsCard>
)

const adjustSchema = z.object({
  target_balance: z.number("Escribe el saldo que debe quedar"),
  reason: z.string().trim(),
})

function AdjustForm({
  stored: { id, name, cash_balance },
  balance,
  readOnly,
}: {
  stored: EmployeeRecord
  /** As the window knows it now. */
  balance: number
  readOnly: boolean
}) {
  const adjust = async (values: z.infer<typeof adjustSchema>) => {
    const { dialog } = bridge()
    const { target_balance, reason } = values
    // The employee may have sold since the balance was shown.
    const now = await getEmployee(id)
    if (now.cash_balance !== balance) refresh("money")
    const question = `Vas a ajustar el saldo de la caja de ${name} de ${formatCurrency(now.cash_balance)} a ${formatCurrency(target_balance)}. ¿Continuar?`
    if (!(await dialog.confirm(question, "Confirmar ajuste"))) return values
    const { message } = await adjustEmployeeCashBalance(id, target_balance, reason)
    await dialog.alert(message || "Saldo ajustado correctamente", "info", "Ajuste registrado")
    return values
  }
  return (
    <SettingsCard
      icon={Scale}
      title="Ajustar saldo"
      description="Indica cuánto debe quedar en la caja y el sistema registra el movimiento."
    >
      <SettingsForm
        schema={adjustSchema}
        startValues={{ target_balance: proposedBalance(cash_balance), reason: "" }}
        save={adjust}
        failed="No se pudo ajustar el saldo"
        failsInPlace
        savesUnchanged
        submitLabel="Ajustar saldo"
        actions={<AdjustmentPreview balance={balance} />}
        disabled={readOnly}
        className="two-columns"
      >
        <NumberField name="target_balance" label="Saldo final deseado" {...money} />
        <TextField name="reason" label="Motivo (opcional)" placeholder="Ej. cuadre con conteo físico" />
      </SettingsForm>
    </SettingsCard>
  )
}

function AdjustmentPreview({ balance }: { balance: number }) {
  const target: number | null = useWatch({ name: "target_balance" })
  const { hasChange, movementType, amount } = computeAdjustment(balance, target ?? undefined)
  const [Arrow, words, tone] =
    movementType === "INCOME" ? [ArrowUp, "Ingreso de", "is-good"] : [ArrowDown, "Egreso de", "is-bad"]
  return (
    <em role="status" className="flex items-center gap-1 not-italic">
      Movimiento que se generará:{" "}
      {hasChange ? (
        <b className={`flex items-center gap-1 font-semibold ${tone}`}>
          <Arrow aria-hidden className="size-4" />
          {words} {formatCurrency(amount)}
        </b>
      ) : (
        <b className="font-medium">Sin cambios</b>
      )}
    </em>
  )
}
