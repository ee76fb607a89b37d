import { countOwners, createFirstOwner } from "../../main/access/first-owner.ts"
import { hash } from "../../main/access/passwords.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { type Person, profileOf, userOf } from "./people.ts"

export const PASSWORD = "clave-de-prueba"

/** What each person types to sign in; the password is the same for all. */
export const USERNAMES: Record<Person, string> = {
  owner: "marcela@ellaurel.example",
  administrador: "administrador",
  cajero: "cajero",
  vendedor: "vendedor",
}

const STAFF = [
  { username: USERNAMES.administrador, role: "Administrador", name: "Diana Mora" },
  { username: USERNAMES.cajero, role: "Cajero", name: "Julián Peña" },
  { username: USERNAMES.vendedor, role: "Vendedor", name: "Camilo Soto" },
]

/** Gives a database without an owner its company, its owner and an employee of each factory role. */
export async function addShopPeople(): Promise<void> {
  if (await countOwners()) return
  const { name, lastname } = userOf("owner")
  const company_name = profileOf("owner").company_profile.primary!.name
  const owner = { name, lastname, email: USERNAMES.owner, password: PASSWORD, company_name }
  await createFirstOwner(owner)
  await addShopStaff()
}

/** An employee of each factory role, taken on by the owner. */
export async function addShopStaff(): Promise<void> {
  const owner = await getDataSource()
    .selectFrom("users")
    .selectAll()
    .where("type", "=", "owner")
    .executeTakeFirstOrThrow()
  const password = await hash(PASSWORD)
  const author = { created_by: `${owner.name} ${owner.lastname}`, created_by_id: owner.id }
  await getDataSource()
    .insertInto("employees")
    .values(({ selectFrom }) =>
      STAFF.map(({ role, ...employee }) => ({
        ...employee,
        ...author,
        password,
        login_enabled: true,
        role_id: selectFrom("roles").select("id").where("name", "=", role),
      })),
    )
    .execute()
}
