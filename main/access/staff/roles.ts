/*
 * Lists, creates, rewrites and deletes staff roles in the roles table. Bodies pass through one zod
 * schema whose output goes straight into an insert or update, and returned role rows pass through
 * toRecord, which sanitizes their permission keys. Updates and deletions first load the role's
 * flags with findRole to decide whether the change is allowed. A name clash reported by the
 * database reaches the caller as a conflict.
 */
import { sql } from "kysely"
import { z } from "zod"
import type { ListedRole, RoleRecord } from "../../../common/access/staff.ts"
import { BusinessError, conflict, notFound } from "../../../common/business-error.ts"
import { PERMISSION_KEYS, sanitizePermissionKeys } from "../../../common/permission-keys.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { Filled, Role } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { refuseDuplicates } from "../../database/unique-violation.ts"
import { parseBody, requiredText, textOrNull } from "../../service-access/rest/request-values.ts"

const NAME_MAX = 60

/**
 * The three flags are absent, and z.object drops keys it does not name, so a body cannot set them.
 * Permissions come out as JSON text without repeats: keys a, b, a become ["a","b"]. An omitted
 * color or icon becomes null, which on an update clears the stored one.
 */
const roleSchema = z.object({
  name: requiredText("El nombre del rol es obligatorio.").max(
    NAME_MAX,
    `El nombre no puede superar ${NAME_MAX} caracteres.`,
  ),
  permissions: z
    .array(
      z.enum(PERMISSION_KEYS, { error: ({ input }) => `Permiso inválido: ${input}` }),
      "El campo permissions debe ser un arreglo.",
    )
    .transform((keys) => JSON.stringify([...new Set(keys)])),
  color: textOrNull("El color").default(null),
  icon: textOrNull("El ícono").default(null),
} satisfies Filled<Role, "is_system" | "is_editable" | "is_default">)

const parseRole = (body: unknown) => parseBody(roleSchema, body, { status: 422 })

const COLUMNS = [
  "roles.id",
  "roles.name",
  "roles.color",
  "roles.icon",
  "roles.permissions",
  "roles.is_system",
  "roles.is_editable",
  "roles.is_default",
] as const

const toRecord = <Row extends { permissions: string[] }>(row: Row) => ({
  ...row,
  permissions: sanitizePermissionKeys(row.permissions),
})

/** The roles that came with the installation first, then the shop's own, each by name. */
export async function listRoles(): Promise<ListedRole[]> {
  // The archived test sits in the join, not in a where, so a role with no active employee keeps
  // its row. Its employees.id is then null, which count skips, giving 0.
  const roles = await getDataSource()
    .selectFrom("roles")
    .leftJoin("employees", (join) =>
      join.onRef("employees.role_id", "=", "roles.id").on("employees.is_archived", "=", false),
    )
    .select(COLUMNS)
    .select(({ fn }) => fn.count<number>("employees.id").as("employee_count"))
    .groupBy("roles.id")
    .orderBy("roles.is_system", "desc")
    .orderBy(sql`lower(roles.name)`)
    .execute()
  return roles.map(toRecord)
}

const nameTaken = () => conflict("Ya existe un rol con ese nombre.")

export async function createRole(body: unknown): Promise<RoleRecord> {
  const values = parseRole(body)
  // The promise is handed on unawaited, so a failed insert surfaces inside refuseDuplicates.
  const creation = inTransaction((tx) =>
    tx.insertInto("roles").values(values).returning(COLUMNS).executeTakeFirstOrThrow(),
  )
  const role = await refuseDuplicates(creation, nameTaken())
  return toRecord(role)
}

async function findRole(id: number) {
  const role = await getDataSource()
    .selectFrom("roles")
    .select(["is_system", "is_editable"])
    .where("id", "=", id)
    .executeTakeFirst()
  if (!role) throw notFound("Rol no encontrado.")
  return role
}

/** Rewrites the role whole. Who holds it has the new rights with the next request. */
export async function updateRole(id: number, body: unknown): Promise<RoleRecord> {
  const { is_editable } = await findRole(id)
  if (!is_editable) throw new BusinessError("Este rol no se puede editar.")
  // The body is parsed only here, so a locked or unknown role is refused before its body is looked
  // at.
  const role = await refuseDuplicates(
    getDataSource()
      .updateTable("roles")
      .set({ ...parseRole(body), updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .returning(COLUMNS)
      .executeTakeFirst(),
    nameTaken(),
  )
  // The role can vanish between findRole and the update, which then returns no row.
  if (!role) throw notFound("Rol no encontrado.")
  return toRecord(role)
}

/** Leaves its employees without a role. */
export async function deleteRole(id: number): Promise<{ id: number }> {
  const { is_editable, is_system } = await findRole(id)
  if (!is_editable) throw new BusinessError("Este rol no se puede eliminar.")
  if (is_system) throw new BusinessError("No se puede eliminar un rol del sistema.")
  await inTransaction((tx) => tx.deleteFrom("roles").where("id", "=", id).execute())
  return { id }
}
