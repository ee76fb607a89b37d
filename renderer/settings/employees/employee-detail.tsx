import {
  Archive,
  ArchiveRestore,
  History,
  KeyRound,
  type LucideIcon,
  Store,
  UserRound,
  Wallet,
} from "lucide-react"
import { Tabs } from "radix-ui"
import { useState } from "react"
import { useParams } from "react-router"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { CashClosureModal } from "../../finance/cash-register/cash-closure-modal.tsx"
import { useCashClosureStore } from "../../finance/cash-register/cash-closure-store.ts"
import { fetchEmployeeBalance } from "../../finance/cash-register/cash-register-queries.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { initialsOf } from "../../shell/initials.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Tooltip } from "../../shell/kit/layers/tooltip.tsx"
import { moveAtOnce } from "../../shell/kit/move-at-once.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { getEmployee } from "../../shell/staff/employees.ts"
import { BackButton, GoneRecord } from "../back-button.tsx"
import { RoleBadge } from "../roles/role-badge.tsx"
import { holdsAll, RIGHTS_WITHOUT_ROLE, useRoles } from "../roles/role-service.ts"
import { ABOVE_YOU, EmployeeAccessPanel } from "./access-panel.tsx"
import { EmployeeCashHistoryPanel } from "./cash-history-panel.tsx"
import {
  archiveEmployee,
  EMPLOYEES_PATH,
  type EmployeePanelProps,
  keysOf,
  resolveEmployeeRole,
  restoreEmployee,
  useEmployees,
  wayToMoney,
} from "./employee-service.ts"
import { EmployeeInfoPanel } from "./info-panel.tsx"
import { EmployeePOSPanel } from "./pos-panel.tsx"

/** One employee: who they are, how they sign in, their register and what they may see. */
export function EmployeeDetail() {
  const id = Number(useParams().id)
  return <DetailPage key={id} id={id} />
}

function DetailPage({ id }: { id: number }) {
  const { data, isFetching, error, refetch } = useEmployees(true)
  const employee = data?.find((each) => each.id === id)
  const failure = error && <LoadFailure what="el empleado" error={error} onRetry={refetch} />
  if (!employee) {
    if (isFetching) return <Waiting />
    return (
      failure || (
        <GoneRecord
          text="El empleado no existe o fue eliminado."
          to={EMPLOYEES_PATH}
          backLabel="Volver a empleados"
        />
      )
    )
  }
  return (
    <div className="settings-page employee-page">
      <header className="flex items-center gap-3">
        <BackButton to={EMPLOYEES_PATH} />
        <h1 className="font-semibold text-2xl">Empleado</h1>
      </header>
      {failure}
      {employee.is_archived && <Alert variant="warning">Empleado archivado · solo lectura</Alert>}
      <Profile employee={employee} />
      <CashClosureModal />
    </div>
  )
}

function Profile({ employee }: { employee: EmployeeRecord }) {
  const { roles, isLoading, error, refetch } = useRoles()
  const role = resolveEmployeeRole(employee, roles)
  const isRoleUnread = employee.role_id !== null && (isLoading || error !== null)
  const me = usePermissions()
  // Who has neither role nor account can do nothing yet.
  const mayDoThings = employee.role_id !== null || employee.user_id !== null
  const isAboveMe = mayDoThings && !holdsAll(me, keysOf(employee, role))
  return (
    <>
      {error && <LoadFailure what="la lista de roles" error={error} onRetry={refetch} />}
      <header className={joinClasses("account-header", employee.is_archived && "dimmed")}>
        <i className="avatar" aria-hidden>
          {initialsOf(employee.name, "?")}
        </i>
        <div>
          <Cut as="h2" text={employee.name} />
          <Cut as="p" text={employee.email || "Sin correo"} />
        </div>
        {employee.login_enabled && !employee.is_archived && <CloseRegisterButton employee={employee} />}
        <div className="grid justify-items-end gap-2">
          {role ? <RoleBadge role={role} /> : <Badge>{isRoleUnread ? "—" : "Sin rol"}</Badge>}
          <ArchiveButton employee={employee} isAboveMe={isAboveMe} />
        </div>
      </header>
      <DetailTabs employee={employee} role={role} />
    </>
  )
}

/** The balance shown may be minutes old, and the closure books every difference from it. */
function CloseRegisterButton({ employee: { id, name, cash_balance } }: { employee: EmployeeRecord }) {
  const [isReading, run] = useRunning()
  const open = async () => {
    try {
      const figures = await fetchEmployeeBalance(id)
      useCashClosureStore.getState().openForEmployee({ employeeId: id, name, ...figures })
    } catch (failure) {
      await alertFailure(failure, "No se pudo obtener el saldo de caja.")
    }
  }
  return (
    <Button
      variant="outline"
      title="Cerrar la caja de este empleado"
      busy={isReading}
      onClick={() => run(open)}
    >
      <Wallet aria-hidden />
      Saldo en caja
      <b className="money">{formatCurrency(cash_balance)}</b>
      <span className="quiet">· Cerrar caja</span>
    </Button>
  )
}

function ArchiveButton({ employee, isAboveMe }: { employee: EmployeeRecord; isAboveMe: boolean }) {
  const [isRunning, run] = useRunning()
  const { Icon, label, ...words } = employee.is_archived ? RESTORING : ARCHIVING
  const ask = async () => {
    const { dialog } = bridge()
    try {
      // Its money would stay out of sight, and may have changed since the page was read.
      if (!(await dialog.confirm(words.question(await getEmployee(employee.id)), words.title))) return
      await words.send(employee.id)
      await dialog.alert(words.done, "info", words.doneTitle)
    } catch (failure) {
      await alertFailure(failure, words.failed)
    }
  }
  return (
    <Button
      variant="outline"
      size="sm"
      title={isAboveMe ? ABOVE_YOU : undefined}
      disabled={isAboveMe}
      busy={isRunning}
      onClick={() => run(ask)}
    >
      <Icon aria-hidden />
      {label}
    </Button>
  )
}

const ARCHIVING = {
  Icon: Archive,
  label: "Archivar",
  title: "Archivar empleado",
  question: (employee: EmployeeRecord) => {
    const { name, cash_balance } = employee
    const debt =
      cash_balance < 0 && `Su caja tiene un saldo de ${formatCurrency(cash_balance)}, que dejará de verse.`
    const told = wayToMoney(employee) || debt
    return `¿Archivar a ${name}? No podrá iniciar sesión.${told ? ` ${told}` : ""}`
  },
  send: archiveEmployee,
  done: "Empleado archivado correctamente",
  doneTitle: "Empleado archivado",
  failed: "No se pudo archivar el empleado",
}

const RESTORING: typeof ARCHIVING = {
  Icon: ArchiveRestore,
  label: "Restaurar",
  title: "Restaurar empleado",
  question: ({ name, role_id, login_enabled }) => {
    // The role may have been deleted meanwhile.
    const rights = login_enabled ? `: podrá ${RIGHTS_WITHOUT_ROLE}` : ""
    const state = role_id === null ? `sin rol${rights}` : "a estar como antes de archivarlo"
    return `¿Restaurar a ${name}? Volverá ${state}.`
  },
  send: restoreEmployee,
  done: "Empleado restaurado correctamente",
  doneTitle: "Empleado restaurado",
  failed: "No se pudo restaurar el empleado",
}

interface DetailTab {
  label: string
  Icon: LucideIcon
  Panel: (props: EmployeePanelProps) => React.ReactNode
  needsRegister?: true
}

const TABS: Record<string, DetailTab> = {
  info: { label: "Información", Icon: UserRound, Panel: EmployeeInfoPanel },
  access: { label: "Acceso", Icon: KeyRound, Panel: EmployeeAccessPanel },
  pos: { label: "P.O.S", Icon: Store, Panel: EmployeePOSPanel, needsRegister: true },
  "cash-history": {
    label: "Historial de caja",
    Icon: History,
    Panel: EmployeeCashHistoryPanel,
    needsRegister: true,
  },
}

function DetailTabs({ employee, role }: Omit<EmployeePanelProps, "readOnly">) {
  const [chosen, choose] = useState("info")
  const hasRegister = employee.login_enabled
  const left = hasRegister && !employee.is_archived ? undefined : wayToMoney(employee)
  const isOffered = ({ needsRegister }: DetailTab) => hasRegister || !needsRegister
  // The sign-in may be withdrawn from another window meanwhile.
  const shown = isOffered(TABS[chosen]!) ? chosen : "info"
  const { Panel } = TABS[shown]!
  return (
    <Tabs.Root value={shown} onValueChange={choose} orientation="vertical" activationMode="manual">
      <div>
        <Tabs.List className="settings-nav" aria-label="Gestión" onKeyDownCapture={moveAtOnce}>
          <div role="presentation">
            <h2 role="presentation">Gestión</h2>
            {Object.entries(TABS).map(([value, tab]) => (
              <Tooltip
                key={value}
                label={left ?? "El empleado no tiene caja porque no tiene login habilitado"}
                side="right"
                enabled={!isOffered(tab)}
                className="w-full"
              >
                <Tabs.Trigger value={value} disabled={!isOffered(tab)}>
                  <i className="tile" aria-hidden>
                    <tab.Icon />
                  </i>
                  {tab.label}
                </Tabs.Trigger>
              </Tooltip>
            ))}
          </div>
        </Tabs.List>
        {(left || !hasRegister) && (
          <p className="quiet mt-3 px-2 text-xs">
            {left ?? "El empleado no tiene caja porque no tiene inicio de sesión habilitado."}
          </p>
        )}
      </div>
      <Tabs.Content key={shown} value={shown} tabIndex={-1} className="settings-tab">
        <Panel employee={employee} role={role} readOnly={employee.is_archived} />
      </Tabs.Content>
    </Tabs.Root>
  )
}
