import { Plus, UsersRound } from "lucide-react"
import { useMemo, useState } from "react"
import { useNavigate } from "react-router"
import type { EmployeeRecord, ListedRole } from "../../../common/access/staff.ts"
import { format } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { StatCard } from "../../shell/kit/figures/summary.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { textFinder } from "../../shell/text-finder.ts"
import { RoleBadge } from "../roles/role-badge.tsx"
import { useRoles } from "../roles/role-service.ts"
import { EmployeeForm, useEmployeeFormStore } from "./employee-form.tsx"
import { EMPLOYEES_PATH, resolveEmployeeRole, useEmployees } from "./employee-service.ts"
import { LastLogin } from "./last-login.tsx"

const NOBODY: EmployeeRecord[] = []

const employeeFinder = textFinder<EmployeeRecord>(({ name, email, phone }) => [name, email, phone])

const countActiveEmployees = (employees: readonly EmployeeRecord[]) =>
  employees.filter(({ is_archived }) => !is_archived).length

/** Who works in the business, and what each may do in it. */
export function Employee() {
  const navigate = useNavigate()
  const [search, setSearch] = useState("")
  const [showArchived, setShowArchived] = useState(false)
  const { data, isLoading, error, refetch } = useEmployees(showArchived)
  const roles = useRoles()
  const find = useMemo(() => employeeFinder(data ?? NOBODY), [data])
  const employees = useMemo(() => find(search), [find, search])
  const columns = useMemo(() => columnsWith(roles), [roles.roles, roles.isLoading, roles.error])

  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Empleados"
        subtitle="Gestiona la información de tus empleados y su acceso al sistema"
      />
      {error && <LoadFailure what="la lista de empleados" error={error} onRetry={refetch} />}
      {roles.error && <LoadFailure what="la lista de roles" error={roles.error} onRetry={roles.refetch} />}
      {(data || !error) && (
        <div className="grid grid-cols-3">
          <StatCard
            title="Total Empleados"
            value={data && formatNumber(countActiveEmployees(data))}
            description="Empleados registrados"
            icon={<UsersRound aria-hidden />}
          />
        </div>
      )}
      <div className="toolbar">
        <SearchField
          value={search}
          onChange={setSearch}
          placeholder="Buscar por nombre, correo o teléfono..."
          ariaLabel="Buscar empleado por nombre, correo o teléfono"
        />
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a native checkbox */}
        <label className="ml-auto flex cursor-pointer items-center gap-2 text-sm">
          <Switch checked={showArchived} onCheckedChange={setShowArchived} />
          Mostrar archivados
        </label>
        <Button onClick={() => useEmployeeFormStore.getState().openCreate()}>
          <Plus aria-hidden />
          Nuevo Empleado
        </Button>
      </div>
      {(data || !error) && (
        <DataTable
          className="staff-table"
          columns={columns}
          rows={employees}
          rowId={({ id }) => id}
          question={search}
          isLoading={isLoading}
          empty={
            search.trim() ? (
              <ReportEmptyState title="Sin resultados" hint="Ningún empleado coincide con la búsqueda." />
            ) : (
              <ReportEmptyState
                title="Aún no tienes empleados"
                hint='Crea el primero con el botón "Nuevo Empleado". Para que venda, dale acceso al sistema.'
              />
            )
          }
          rowClassName={({ is_archived }) => is_archived && "dimmed"}
          onOpen={({ id }) => navigate(`${EMPLOYEES_PATH}/${id}`)}
        />
      )}
      <EmployeeForm />
    </div>
  )
}

const sessionOf = ({ is_archived, login_enabled }: EmployeeRecord) =>
  is_archived ? (
    <Badge>Archivado</Badge>
  ) : login_enabled ? (
    <Badge tone="good">Activa</Badge>
  ) : (
    <Badge>Inactiva</Badge>
  )

const columnsWith = ({
  roles,
  isLoading,
  error,
}: {
  roles: ListedRole[]
  isLoading: boolean
  error: unknown
}): DataColumn<EmployeeRecord>[] => [
  {
    id: "name",
    header: "Nombre",
    width: "fill",
    className: "min-w-32 font-semibold",
    cell: ({ name }) => <Cut as="div" text={name} />,
  },
  {
    id: "phone",
    header: "Teléfono",
    cell: ({ phone }) => <Cut as="div" text={phone || "—"} className="max-w-30" />,
  },
  {
    id: "email",
    header: "Correo",
    cell: ({ email }) => <Cut as="div" text={email || "—"} className="max-w-32" />,
  },
  {
    id: "role",
    header: "Rol",
    cell: (employee) => {
      const role = resolveEmployeeRole(employee, roles)
      if (role) return <RoleBadge role={role} />
      // What could not be read is not "none".
      if (employee.role_id !== null && (isLoading || error)) return "—"
      return <span className="quiet text-xs">Sin rol</span>
    },
  },
  {
    id: "cash",
    header: "Saldo en caja",
    align: "right",
    width: "hug",
    cell: ({ login_enabled, cash_balance }) => (login_enabled ? formatCurrency(cash_balance) : "—"),
  },
  { id: "session", header: "Sesión", width: "hug", cell: sessionOf },
  {
    id: "last-login",
    header: "Última conexión",
    width: "hug",
    cell: ({ last_login }) => <LastLogin at={last_login} isShort />,
  },
  { id: "created", header: "Creado", width: "hug", cell: ({ created_at }) => format(created_at) },
]
