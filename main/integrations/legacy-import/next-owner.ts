import type { DatabaseSync } from "node:sqlite"
import { invalidInput } from "../../../common/business-error.ts"
import { canVerify } from "../../access/passwords.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import { ownersIn } from "./legacy-file.ts"

/** An owner of the file who gets the password that the importing owner has here, since theirs can't be verified. */
export interface Heir {
  id: number
  email: string
  password: string
}

/** Looks, before anything is dropped, who will be able to sign in afterwards. Undefined when all is well as it is. */
export async function findHeir(
  sqlite: DatabaseSync,
  importer: CurrentUser | undefined,
): Promise<Heir | undefined> {
  const present = importer && (await findPresentAccount(importer))
  const owners = ownersIn(sqlite)
  const next =
    owners.find(({ email }) => email.toLowerCase() === present?.email?.toLowerCase()) ??
    owners.find(({ password }) => canVerify(password)) ??
    owners[0]
  if (!next) {
    throw invalidInput("El archivo no tiene un propietario que pueda entrar después. No se cambió nada.")
  }
  if (canVerify(next.password)) return undefined
  if (!canVerify(present?.password)) {
    throw invalidInput(
      `La contraseña de ${next.email} es de una versión que aquí no se puede comprobar. Crea primero el propietario de este equipo e importa con su sesión: su contraseña servirá para esa cuenta.`,
    )
  }
  return { id: next.id, email: next.email, password: present!.password! }
}

/** The session of a till names somebody in another server's database. */
const findPresentAccount = async ({ user_id }: CurrentUser) =>
  isRemoteMode()
    ? undefined
    : getDataSource()
        .selectFrom("users")
        .select(["email", "password"])
        .where("id", "=", user_id)
        .executeTakeFirst()
