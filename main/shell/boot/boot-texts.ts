/*
 * Holds the fixed Spanish wording for preparing the database: the steps with their labels, and
 * hints picked by the kind of operating system. The hints are whole sentences or endings to
 * append, so their spaces and full stops matter.
 */
import type { OsKind } from "./postgres-location.ts"

/**
 * `as const` keeps each id as a literal type, from which BootStepId is built. Without it the ids
 * would widen to string and a misspelt step would pass the type check.
 */
export const BOOT_STEPS = [
  { id: "detect-os", label: "Sistema operativo" },
  { id: "detect-postgres", label: "Servidor PostgreSQL" },
  { id: "admin-connection", label: "Acceso de administrador" },
  { id: "ensure-user", label: "Usuario de la aplicación" },
  { id: "ensure-database", label: "Base de datos" },
  { id: "write-env", label: "Archivo de configuración" },
  { id: "open-datasource", label: "Conexión" },
  { id: "run-migrations", label: "Estructura de los datos" },
  { id: "run-seeds", label: "Datos esenciales" },
] as const

export type BootStepId = (typeof BOOT_STEPS)[number]["id"]

export const osLabel = (osKind: OsKind) =>
  ({ macos: "macOS", windows: "Windows", linux: "Linux", unsupported: "No soportado" })[osKind]

export const installHint = (osKind: OsKind) =>
  ({
    macos: "Instálalo con «brew install postgresql@17» o con Postgres.app y abre Tendalix de nuevo.",
    windows: "Instálalo desde postgresql.org/download/windows y abre Tendalix de nuevo.",
    linux: "Instálalo con el gestor de paquetes del sistema y abre Tendalix de nuevo.",
    unsupported: "Instálalo desde postgresql.org/download y abre Tendalix de nuevo.",
  })[osKind]

/** Debian installs its server with an administrator who has no password. */
export const passwordHint = (osKind: OsKind) =>
  osKind === "linux" ? ". Si no tiene, créala en una terminal: sudo -u postgres psql -c '\\password'" : ""

/**
 * The command appears on linux alone; elsewhere the text runs «Enciéndelo y reintenta.» PGPORT is
 * the variable that PG_DEFAULTS.port reads.
 */
export const silentServerHint = (osKind: OsKind) =>
  `Enciéndelo${osKind === "linux" ? " con «sudo systemctl start postgresql»" : ""} y reintenta. Si usa otro puerto, indícalo en PGPORT.`

export const DISK_FULL = "El disco está lleno: libera espacio y vuelve a intentarlo."

export const STILL_STARTING = "PostgreSQL todavía está iniciando. Espera un momento y reintenta."
