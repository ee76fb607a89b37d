import { sql } from "kysely"
import type { FirstOwner } from "../../../common/access/entry.ts"
import { conflict } from "../../../common/business-error.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { hash } from "../passwords.ts"

export async function countOwners(source = getDataSource()): Promise<number> {
  const { owners } = await source
    .selectFrom("users")
    .select(({ fn }) => fn.countAll<number>().as("owners"))
    .where("type", "=", "owner")
    .executeTakeFirstOrThrow()
  return owners
}

/** Sets a business up with the one person who owns it. */
export async function createFirstOwner(owner: FirstOwner): Promise<{ userId: number; companyId: number }> {
  const hashedPassword = await hash(owner.password)
  return inTransaction(async (tx) => {
    // Two setups at once: the second waits here, and then meets the owner of the first.
    await sql`lock table users in share row exclusive mode`.execute(tx)
    const known = await tx
      .selectFrom("users")
      .select("id")
      .where("email", "=", normalizeEmail(owner.email))
      .executeTakeFirst()
    if (known) throw conflict("Este correo ya está registrado", "EMAIL_EXISTS")
    if (await countOwners(tx)) throw conflict("Este negocio ya tiene un propietario.", "OWNER_EXISTS")
    return createOwnerWithCompany(tx, owner, hashedPassword)
  })
}

async function createOwnerWithCompany(tx: Tx, owner: FirstOwner, hashedPassword: string) {
  const { id: userId } = await tx
    .insertInto("users")
    .values({
      name: owner.name.trim(),
      lastname: owner.lastname.trim(),
      email: normalizeEmail(owner.email),
      password: hashedPassword,
      type: "owner",
    })
    .returning("id")
    .executeTakeFirstOrThrow()
  const { id: companyId } = await tx
    .insertInto("companies")
    .values({ name: owner.company_name.trim(), owner_id: userId })
    .returning("id")
    .executeTakeFirstOrThrow()
  return { userId, companyId }
}

export const normalizeEmail = (email: string) => email.trim().toLowerCase()
