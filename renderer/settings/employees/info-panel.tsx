import { UserRound } from "lucide-react"
import { z } from "zod"
import { bridge } from "../../shell/bridge.ts"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { getEmployee } from "../../shell/staff/employees.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { contactRules, EmployeeFormFields } from "./contact-fields.tsx"
import { contactOf, type EmployeePanelProps, updateEmployee } from "./employee-service.ts"

const contactSchema = z.object(contactRules)

/** Leaves the role alone: it may have been taken away since the form was opened. */
export const EmployeeInfoPanel = ({ employee, readOnly }: EmployeePanelProps) => (
  <SettingsCard
    icon={UserRound}
    title="Información del empleado"
    description="Actualiza los datos de contacto. El rol se cambia en Acceso"
  >
    <RecordRead read={() => getEmployee(employee.id)} what="la información del empleado">
      {(record) => (
        <SettingsForm
          record={record}
          schema={contactSchema}
          toValues={contactOf}
          save={async (contact) => {
            const saved = await updateEmployee(employee.id, contact)
            await bridge().dialog.alert("Empleado actualizado correctamente", "info", "Cambios guardados")
            return saved
          }}
          failed="No se pudo actualizar el empleado"
          failsInPlace
          savesUnchanged
          submitLabel={readOnly ? "" : "Guardar cambios"}
          disabled={readOnly}
        >
          <EmployeeFormFields employee={employee} />
        </SettingsForm>
      )}
    </RecordRead>
  </SettingsCard>
)
