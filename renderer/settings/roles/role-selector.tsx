/*
 * Lets the user pick an employee's role, or none, from a menu. The value is owned by the caller;
 * the list comes from useRoles and the user's own permissions from usePermissions. Comparing the
 * two decides which options can be picked, while the others stay visible with the reason beside
 * them. Ids travel through the radio group as text and are turned back into a number or null
 * before onChange.
 */
import { Check, ChevronsUpDown, ShieldOff } from "lucide-react"
import { DropdownMenu } from "radix-ui"
import type { ReactNode } from "react"
import type { ListedRole } from "../../../common/access/staff.ts"
import { LEGACY_EMPLOYEE_PERMISSIONS, type PermissionKey } from "../../../common/permission-keys.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { useFieldControl } from "../../shell/kit/fields/field.tsx"
import { useDialogLayer } from "../../shell/kit/layers/dialog-layer.tsx"
import { moveAtOnce } from "../../shell/kit/move-at-once.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { TOTAL_PERMISSIONS } from "./permission-catalog.ts"
import { RoleIconBadge } from "./role-badge.tsx"
import { holdsAll, RIGHTS_WITHOUT_ROLE, useRoles } from "./role-service.ts"

/**
 * Stands for null inside the radio group, whose values are texts. It has to differ from the text
 * of every role id.
 */
const NO_ROLE = ""

/** Chooses the role of an employee. A role with keys that the user lacks is shown, and cannot be given. */
export function RoleSelector({
  value,
  onChange,
  disabled,
  keysWithoutRole = LEGACY_EMPLOYEE_PERMISSIONS,
}: {
  value: number | null
  onChange: (roleId: number | null) => void
  disabled?: boolean
  /** What somebody may do to whom no role is given here. */
  keysWithoutRole?: readonly PermissionKey[]
}) {
  const query = useRoles()
  const { roles, isLoading } = query
  const held = usePermissions()
  // The menu is portalled into this container, not left where the trigger stands.
  const layer = useDialogLayer()
  // Undefined for no role, and also while the list is still loading.
  const chosen = roles.find(({ id }) => id === value)
  const control = useFieldControl({})
  // Only a given role has to wait for the list, to learn its name. Null can be labelled at once,
  // so the trigger then stays usable during loading.
  const isUnread = value !== null && isLoading
  const label = isUnread ? "Cargando roles..." : (chosen?.name ?? "Sin rol (permisos por defecto)")
  // The description of "Sin rol" appears only when keysWithoutRole is the very default array,
  // compared by identity, because its wording describes those rights alone. An equal copy of the
  // array would lose it. A role without permissions can be picked by everybody, since holdsAll is
  // true for an empty list.
  return (
    <Loaded query={query} what="la lista de roles">
      <DropdownMenu.Root modal={false}>
        <DropdownMenu.Trigger
          {...control}
          type="button"
          disabled={disabled || isUnread}
          aria-label={`Rol: ${label} ${chosen ? countOf(chosen) : ""}`.trim()}
          className="input role-choice"
        >
          {chosen ? <RoleIconBadge role={chosen} /> : <NoRoleTile />}
          <span className="text">
            <Cut text={label} /> {chosen && <small>{countOf(chosen)}</small>}
          </span>
          <ChevronsUpDown aria-hidden />
        </DropdownMenu.Trigger>
        <DropdownMenu.Portal container={layer}>
          <DropdownMenu.Content
            align="start"
            sideOffset={4}
            collisionPadding={8}
            onKeyDownCapture={moveAtOnce}
            className="menu floating role-list"
          >
            {/* Choosing what is chosen already counts too. */}
            <DropdownMenu.RadioGroup
              value={String(value ?? NO_ROLE)}
              onValueChange={(id) => onChange(id === NO_ROLE ? null : Number(id))}
            >
              <Option
                value={NO_ROLE}
                tile={<NoRoleTile />}
                name="Sin rol"
                about={keysWithoutRole === LEGACY_EMPLOYEE_PERMISSIONS && `Puede ${RIGHTS_WITHOUT_ROLE}`}
                isMine={holdsAll(held, keysWithoutRole)}
              />
              {isLoading && <p className="quiet p-2 text-sm">Cargando roles...</p>}
              {roles.map((role) => (
                <Option
                  key={role.id}
                  value={String(role.id)}
                  tile={<RoleIconBadge role={role} />}
                  name={role.name}
                  about={countOf(role)}
                  isMine={holdsAll(held, role.permissions)}
                />
              ))}
            </DropdownMenu.RadioGroup>
          </DropdownMenu.Content>
        </DropdownMenu.Portal>
      </DropdownMenu.Root>
    </Loaded>
  )
}

/**
 * For example "10 de 25 permisos".
 */
const countOf = ({ permissions }: ListedRole) => `${permissions.length} de ${TOTAL_PERMISSIONS} permisos`

const NoRoleTile = () => (
  <i aria-hidden className="tile role-tile">
    <ShieldOff />
  </i>
)

/**
 * textValue limits type-ahead to the name; otherwise the small text beside it would count as part
 * of the option. A role that the user may not give is disabled but can still carry the check mark
 * if it is the current one.
 */
const Option = ({
  value,
  tile,
  name,
  about,
  isMine,
}: {
  value: string
  tile: ReactNode
  name: string
  /**
   * False leaves the part out: the filter drops it before joining, so no lone separator remains.
   * With both parts it reads "10 de 25 permisos · tiene permisos que te faltan".
   */
  about: string | false
  /** The user holds all of its keys. */
  isMine: boolean
}) => (
  <DropdownMenu.RadioItem value={value} textValue={name} disabled={!isMine} className="option">
    {tile}
    <span className="text">
      {name}
      <small>{[about, !isMine && "tiene permisos que te faltan"].filter(Boolean).join(" · ")}</small>
    </span>
    <DropdownMenu.ItemIndicator>
      <Check aria-hidden />
    </DropdownMenu.ItemIndicator>
  </DropdownMenu.RadioItem>
)
