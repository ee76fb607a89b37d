/*
 * Creates a role or edits a stored one in a single form. The page component decides from the
 * address which case applies and reads the role before the form is built. The form owns the
 * permissions as a sorted array, which becomes a Set for the catalogue's functions and is turned
 * back on each change. Saving and deleting share one mutation, so one pending state locks the
 * buttons and one error feeds the alert; success of either leads back to the role list.
 */
import { useMutation } from "@tanstack/react-query"
import { ListChecks, Save, Trash2 } from "lucide-react"
import { Navigate, useNavigate, useParams } from "react-router"
import { z } from "zod"
import type { ListedRole } from "../../../common/access/staff.ts"
import type { PermissionKey } from "../../../common/permission-keys.ts"
import { bridge } from "../../shell/bridge.ts"
import { requiredText } from "../../shell/forms/contact-rules.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { fromList } from "../../shell/forms/record-dialog.tsx"
import { NOTHING_STORED, type OpenRecord, useRecordForm } from "../../shell/forms/record-form.tsx"
import { SentFields } from "../../shell/forms/sent-fields.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { BackButton, GoneRecord } from "../back-button.tsx"
import {
  countSelected,
  getMasterState,
  type Selection,
  TOTAL_PERMISSIONS,
  toggleAll,
} from "./permission-catalog.ts"
import { PermissionSections } from "./permission-sections.tsx"
import { RoleIconBadge } from "./role-badge.tsx"
import { DEFAULT_ROLE_COLOR, DEFAULT_ROLE_ICON, roleColor } from "./role-look.ts"
import { ColorPicker, IconPicker } from "./role-pickers.tsx"
import {
  deleteRole,
  getRoles,
  isRoleEditable,
  RIGHTS_WITHOUT_ROLE,
  ROLES_PATH,
  saveRole,
} from "./role-service.ts"
import { SystemBadge } from "./roles.tsx"

/** Makes a new role, or changes the one in the address. */
export function RoleEditorPage() {
  // A missing id or one that is not a number gives NaN, and NaN and 0 both become null, which
  // means a new role.
  const id = Number(useParams().id) || null
  if (!id) return <RoleEditor key="new" record={NOTHING_STORED} />
  return (
    <FreshRead key={id} read={getRoles} what="el rol">
      {(roles) => {
        // The whole list is read and searched, so a role deleted in the meantime shows up as
        // undefined and gets the notice below.
        const role = roles.find((each) => each.id === id)
        if (!role)
          return (
            <GoneRecord text="El rol no existe o fue eliminado." to={ROLES_PATH} backLabel="Volver a roles" />
          )
        // A role that may not be edited never reaches the form, even when its address is typed in.
        // The redirect below replaces the history entry, or the back button would lead straight
        // into it again.
        if (isRoleEditable(role)) return <RoleEditor record={{ stored: role, read: () => readRole(id) }} />
        return <Navigate to={ROLES_PATH} replace />
      }}
    </FreshRead>
  )
}

/**
 * Used only when a component renders or later, so it may be defined below the page that calls it.
 */
const readRole = fromList(getRoles)

const NAME_MAX = 60

/**
 * Only the name is checked for content. z.custom without a check types the keys but tests nothing
 * at run time.
 */
const roleSchema = z.object({
  name: requiredText("El nombre del rol es requerido"),
  color: z.string(),
  icon: z.string(),
  permissions: z.array(z.custom<PermissionKey>()),
})

/**
 * Colour and icon use ||, so that an empty text gets the default just as null does. The
 * permissions are copied before sorting, because sort works in place and would reorder the role
 * that was read.
 */
const toValues = (role: ListedRole | undefined) => ({
  name: role?.name ?? "",
  color: role?.color || DEFAULT_ROLE_COLOR,
  icon: role?.icon || DEFAULT_ROLE_ICON,
  permissions: [...(role?.permissions ?? [])].sort(),
})

function RoleEditor({ record }: { record: OpenRecord<ListedRole | undefined> }) {
  const role = record.stored
  const navigate = useNavigate()
  const { form, save: send } = useRecordForm(record, { schema: roleSchema, toValues }, "onTouched")
  const { name, color, icon, permissions } = form.watch()
  // Rebuilt on each render from the watched form value; the form stays the only owner of the
  // choice.
  const selection: Selection = new Set(permissions)
  // Sorted as in toValues, so that ticking a key and unticking it again gives the same array as
  // before, whatever the order of the clicks.
  const select = (chosen: Selection) => form.setValue("permissions", [...chosen].sort())
  const change = useMutation({ mutationFn: ({ work }: Change) => work() })
  // False while idle, otherwise the kind of work under way. It tells which button shows as busy,
  // while its mere presence disables all three in the header.
  const running = change.isPending && change.variables.kind
  // Passed to mutate and not to useMutation, so the callback is skipped if the page has been left
  // before the answer comes: nobody is pulled back to the list from elsewhere.
  const run = (next: Change) => change.mutate(next, { onSuccess: () => navigate(ROLES_PATH) })

  // The button keeps the focus while its question stands, and must not ask it twice.
  const [, ask] = useRunning()

  // handleSubmit validates first, and this runs only with valid values. The guard keeps a save
  // from starting while another save or a delete is pending.
  const save = form.handleSubmit((values) => {
    if (running) return
    // The inner values and stored record are those that send passes on, not the outer ones. With a
    // stored id, saveRole updates that role; with null it creates one.
    run({ kind: "save", work: () => send(values, (values, stored) => saveRole(stored?.id ?? null, values)) })
  })
  // Asks first, and a refusal sends nothing. The sentence about the remaining rights appears only
  // if somebody holds the role. mutate returns at once, so this promise ends when the request
  // starts, and from there on the pending state blocks the button.
  const remove = async ({ id, employee_count }: ListedRole) => {
    const rights = employee_count > 0 ? ` Podrán ${RIGHTS_WITHOUT_ROLE}.` : ""
    const question = `Los empleados que tengan este rol asignado quedarán sin rol.${rights} Esta acción no se puede deshacer.`
    if (await bridge().dialog.confirm(question, "¿Eliminar rol?"))
      run({ kind: "delete", work: () => deleteRole(id) })
  }

  const count = countSelected(selection)
  const isAll = getMasterState(selection) === "all"
  // The browser's own validation is off, so that the schema's messages appear at the field. The
  // heading follows the name as it is typed, but only for a stored role; a blank name falls back
  // to "Editar rol". Deleting is offered only for stored roles that are not the system's.
  return (
    <form noValidate className="role-editor" onSubmit={save}>
      <header className="page-head">
        <BackButton to={ROLES_PATH} />
        <div className="min-w-0 flex-1">
          <h1 className="flex items-center gap-2">
            <Cut text={role ? name.trim() || "Editar rol" : "Nuevo rol"} />
            {role?.is_system && <SystemBadge />}
          </h1>
          <p>
            {count} de {TOTAL_PERMISSIONS} permisos asignados
          </p>
        </div>
        <div className="actions">
          {role && !role.is_system && (
            <Button
              variant="ghost"
              className="text-destructive"
              busy={running === "delete"}
              disabled={Boolean(running)}
              onClick={() => ask(() => remove(role))}
            >
              <Trash2 aria-hidden />
              Eliminar
            </Button>
          )}
          <Button variant="outline" disabled={Boolean(running)} onClick={() => navigate(ROLES_PATH)}>
            Cancelar
          </Button>
          <Button type="submit" busy={running === "save"} disabled={Boolean(running)}>
            <Save aria-hidden />
            {role ? "Guardar cambios" : "Crear rol"}
          </Button>
        </div>
      </header>
      {change.error && (
        <Alert variant="destructive">
          {failureText(
            change.error,
            change.variables?.kind === "delete" ? "No se pudo eliminar el rol" : "No se pudo guardar el rol",
          )}
        </Alert>
      )}
      <SentFields isSaving={running === "save"}>
        <section className="role-identity" aria-label="Identidad del rol">
          <RoleIconBadge role={{ color, icon }} className="lg" />
          <Field label="Nombre del rol" error={form.formState.errors.name?.message}>
            <Input
              maxLength={NAME_MAX}
              placeholder="Ej. Cajero, Supervisor, Bodega..."
              {...form.register("name")}
            />
          </Field>
          <div>
            <h3>Color</h3>
            <ColorPicker value={color} onChange={(chosen) => form.setValue("color", chosen)} />
          </div>
          <div>
            <h3>Ícono</h3>
            <IconPicker
              value={icon}
              color={roleColor(color)}
              onChange={(chosen) => form.setValue("icon", chosen)}
            />
          </div>
        </section>
        <header className="flex items-center gap-3">
          <div className="flex-1">
            <h2 className="font-semibold text-lg">Permisos de acceso</h2>
            <p className="quiet text-sm">Elige a qué módulos puede entrar quien tenga este rol</p>
          </div>
          <Badge>
            {count} de {TOTAL_PERMISSIONS}
          </Badge>
          <Button
            variant="outline"
            className={joinClasses(isAll && "on")}
            onClick={() => select(toggleAll(selection))}
          >
            <ListChecks aria-hidden />
            {isAll ? "Quitar todo" : "Seleccionar todo"}
          </Button>
        </header>
        <PermissionSections selection={selection} onChange={select} />
      </SentFields>
    </form>
  )
}

/**
 * One piece of work for the shared mutation. As both kinds run through it, the kind is what lets
 * the page pick the busy button and the failure text.
 */
interface Change {
  kind: "save" | "delete"
  work: () => Promise<void>
}
