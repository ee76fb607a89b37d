import { PiggyBank, Scale } from "lucide-react"
import { z } from "zod"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { AdjustmentForm } from "../../finance/accounts/adjustment-form.tsx"
import { bridge } from "../../shell/bridge.ts"
import { NumberField } from "../../shell/forms/form-fields.tsx"
import { type OpenRecord, RecordRead } from "../../shell/forms/record-form.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { getEmployee } from "../../shell/staff/employees.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { type EmployeePanelProps, updateEmployeeCashBase } from "./employee-service.ts"
import { PermissionSwitches } from "./permission-switches.tsx"

/** The register of an employee, and what its holder may see and do at the till. */
export function EmployeePOSPanel({ employee, role, readOnly }: EmployeePanelProps) {
  const { isAdmin } = usePermissions()
  return (
    <>
      <RecordRead read={() => getEmployee(employee.id)} what="la caja del empleado">
        {(record) => <BaseForm record={record} readOnly={readOnly} />}
      </RecordRead>
      {isAdmin && <AdjustCard employee={employee} readOnly={readOnly} />}
      <PermissionSwitches employee={employee} role={role} readOnly={readOnly} />
    </>
  )
}

const baseSchema = z.object({ base_amount: z.number("Escribe la base de la caja") })

const toValues = ({ base_amount }: EmployeeRecord) => ({ base_amount })

const BaseForm = ({ record, readOnly }: { record: OpenRecord<EmployeeRecord>; readOnly: boolean }) => (
  <SettingsCard
    icon={PiggyBank}
    title="Base de caja"
    description="El efectivo que queda en la caja después de cada cierre."
  >
    <SettingsForm
      record={record}
      schema={baseSchema}
      toValues={toValues}
      save={async ({ base_amount }, stored) => {
        const { message } = await updateEmployeeCashBase(stored.id, base_amount)
        await bridge().dialog.alert(
          message || "Base de caja actualizada correctamente",
          "info",
          "Base actualizada",
        )
        return { ...stored, base_amount }
      }}
      failed="No se pudo actualizar la base de caja"
      failsInPlace
      savesUnchanged
      submitLabel="Guardar base"
      disabled={readOnly}
      className="two-columns"
    >
      <NumberField name="base_amount" label="Base de caja" prefix="$ " placeholder="$ 0" decimalScale={2} />
    </SettingsForm>
  </SettingsCard>
)

function AdjustCard({ employee: { id, name }, readOnly }: Omit<EmployeePanelProps, "role">) {
  const [isSaving, save] = useRunning()
  return (
    <SettingsCard
      icon={Scale}
      title="Ajustar saldo"
      description="Solo para corregir un saldo que no coincide con lo contado: no saca dinero de ninguna otra caja."
    >
      <fieldset disabled={readOnly} className="min-w-0">
        <AdjustmentForm
          target={{ kind: "employee", id, name: `la caja de ${name}` }}
          store={{ isSaving, save }}
        />
      </fieldset>
    </SettingsCard>
  )
}
