/*
 * Looks up and creates the application's role and database by sending SQL through the
 * administrator's access. Names are checked before they enter a statement, and the password is
 * turned into a SCRAM verifier before it leaves this process. The role must exist before
 * ensureDatabase names it as owner.
 */
import { type AdminContext, adminExec, runAdminQuietly, selectAsAdmin } from "./admin-access.ts"
import { scramVerifier } from "./scram-verifier.ts"

/** Names go into the statements unquoted. */
function assertSafeIdentifier(name: string, label: string): void {
  // Lower case only, since PostgreSQL folds unquoted names, and at most 63 characters, its usual
  // limit.
  if (!/^[a-z_][a-z\d_]{0,62}$/.test(name)) throw new Error(`Nombre de ${label} no válido: ${name}`)
}

/** The body of an E'…' literal, which every server reads alike whatever its settings. */
const escapeSqlLiteral = (text: string) => text.replace(/['\\]/g, "$&$&")

export async function userExists(context: AdminContext, role: string): Promise<boolean> {
  assertSafeIdentifier(role, "usuario")
  return (await selectAsAdmin(context, `SELECT 1 FROM pg_roles WHERE rolname = '${role}'`)) === "1"
}

export async function databaseExists(context: AdminContext, database: string): Promise<boolean> {
  assertSafeIdentifier(database, "base de datos")
  return (await selectAsAdmin(context, `SELECT 1 FROM pg_database WHERE datname = '${database}'`)) === "1"
}

/** After its reason psql quotes the statement that failed, which is not for the screen. */
const withoutStatement = (message: string) =>
  message
    .split(/^(?:LINE|LÍNEA|QUERY|CONSULTA|CONTEXT|STATEMENT|SENTENCIA)/m)[0]!
    .replace(/SCRAM-SHA-256\S*/g, "…")
    .trim()

/** Creates the role, or gives it a new password. */
export async function ensureAppUser(context: AdminContext, role: string, password: string): Promise<void> {
  assertSafeIdentifier(role, "usuario de la aplicación")
  const secret = `E'${escapeSqlLiteral(scramVerifier(password))}'`
  // The block travels on standard input, which keeps the verifier out of the process arguments.
  // Between the $role$ marks the quotes need no doubling.
  const stdin = `DO $role$ BEGIN
  IF NOT EXISTS (SELECT 1 FROM pg_roles WHERE rolname = '${role}') THEN
    CREATE ROLE ${role} LOGIN PASSWORD ${secret};
  ELSE
    ALTER ROLE ${role} PASSWORD ${secret};
  END IF;
END $role$;
`
  await adminExec(context, "postgres", [], { stdin }).catch((error: Error) => {
    throw new Error(withoutStatement(error.message))
  })
}

export async function ensureDatabase(context: AdminContext, database: string, owner: string) {
  assertSafeIdentifier(database, "base de datos")
  assertSafeIdentifier(owner, "owner")
  // CREATE DATABASE has no IF NOT EXISTS, hence the separate query. An existing database keeps its
  // owner, but the grants below run each time.
  const created = !(await databaseExists(context, database))
  if (created) await adminExec(context, "postgres", ["-c", `CREATE DATABASE ${database} OWNER ${owner}`])
  await runAdminQuietly(context, "postgres", [
    "-c",
    `GRANT ALL PRIVILEGES ON DATABASE ${database} TO ${owner}`,
  ])
  // Schema rights belong to one database, so this connects to the new database instead of
  // "postgres".
  await runAdminQuietly(context, database, ["-c", `GRANT ALL ON SCHEMA public TO ${owner}`])
  return { created }
}
