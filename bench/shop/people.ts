/*
 * Sets up the people of the shop: owner, cashiers and customers. Owner and cashiers end up as
 * sellers, that is, users with a cash register of their own, which withRegister fetches or creates
 * once the user exists. Customers are plain rows, written in bulk through the buffer. The owner
 * has to come first, because the author who signs for the other two is made from it.
 */
import { ensureMirrorUserForEmployee } from "../../main/access/mirror-user.ts"
import { hash } from "../../main/access/passwords.ts"
import { createFirstOwner } from "../../main/access/sign-in/first-owner.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { inTransaction } from "../../main/database/transaction.ts"
import type { CurrentUser } from "../../main/identity/acting-user.ts"
import { getOrCreateCashRegisterForUser } from "../../main/treasury/register/cash-register.ts"
import type { Chance } from "./chance.ts"
import { openRowBuffer } from "./row-buffer.ts"

export type Author = { created_by: string; created_by_id: number }
export const authorOf = (user: CurrentUser): Author => ({
  created_by: user.full_name,
  created_by_id: user.user_id,
})

export interface Seller extends CurrentUser {
  /** What they sign in with. */
  username: string
  registerId: number
}

const FIRST_NAMES =
  "Julián Yolanda Andrés Camila Óscar Luz Hernán Paola Wilson Diana Jairo Nubia Felipe Marta Édgar Sandra Álvaro Rocío Mateo Gloria".split(
    " ",
  )
const LAST_NAMES =
  "Peña Gómez Rodríguez Muñoz Ospina Cárdenas Benavides Quintero Zuluaga Mosquera Castaño Rincón Bolaños Herrera Londoño Guerrero Pabón Salazar Ibáñez Montoya Díaz".split(
    " ",
  )
const TRADES = ["Restaurante", "Panadería", "Cafetería", "Hotel", "Asadero"]

/** The two lists differ in length, so that it takes thousands before a name comes again. */
const nameOf = (number: number) =>
  `${FIRST_NAMES[number % FIRST_NAMES.length]} ${LAST_NAMES[number % LAST_NAMES.length]}`

/**
 * Runs in a transaction of its own, so the user must already be committed.
 */
const withRegister = async (user: CurrentUser, username: string): Promise<Seller> => ({
  ...user,
  username,
  registerId: (await inTransaction((tx) => getOrCreateCashRegisterForUser(tx, user.user_id))).id,
})

/** The business's owner as it is; a database without one gets Marcela Ríos. */
export async function findOrAddOwner(password: string): Promise<Seller> {
  // Asked twice, so that an owner just created is read back from the table like one that was there
  // before.
  const find = () =>
    getDataSource().selectFrom("users").selectAll().where("type", "=", "owner").executeTakeFirst()
  // The password is used only in this case; an owner who is found keeps the one they have.
  if (!(await find())) {
    const email = "marcela@ellaurel.example"
    await createFirstOwner({
      name: "Marcela",
      lastname: "Ríos",
      email,
      password,
      company_name: "Mercado El Laurel",
    })
  }
  const { id, name, lastname, email } = (await find())!
  const full_name = `${name} ${lastname}`.trim()
  return withRegister({ user_id: id, name, lastname, full_name, type: "owner", account: "user" }, email)
}

/** Employees of the role "Cajero" who sign in as cajero1, cajero2 and so on. */
export async function addCashiers(count: number, password: string, author: Author): Promise<Seller[]> {
  // One hash serves all the cashiers, as they share the password.
  const hashed = await hash(password)
  const cashiers: Seller[] = []
  for (let number = 0; number < count; number++) {
    const name = nameOf(number)
    const username = `cajero${number + 1}`
    // Employee and mirror user are added together or not at all. The cashier acts under the id
    // that comes back for the mirror user, not under the employee's.
    const user_id = await inTransaction(async (tx) => {
      // Not awaited: it goes into the insert as a subquery, and gives null if there is no such
      // role.
      const role_id = tx.selectFrom("roles").select("id").where("name", "=", "Cajero")
      const employee = await tx
        .insertInto("employees")
        .values({ name, username, password: hashed, login_enabled: true, role_id, ...author })
        .returningAll()
        .executeTakeFirstOrThrow()
      return ensureMirrorUserForEmployee(tx, employee)
    })
    const user = {
      user_id,
      name,
      lastname: "",
      full_name: name,
      type: "employee",
      account: "employee",
    } as const
    cashiers.push(await withRegister(user, username))
  }
  return cashiers
}

export interface ShopCustomer {
  id: number
  name: string
}

export async function addCustomers(count: number, author: Author, since: Date, chance: Chance) {
  const rows = await openRowBuffer(["customers"])
  const customers = Array.from({ length: count }, (_, number): ShopCustomer => {
    // Customers 5, 16, 27 and so on are companies.
    const isCompany = number % 11 === 5
    // Starts 23 names on, so that customer 0 is a Camila Rodríguez with a drawn second surname,
    // not a namesake of the first cashier.
    const person = `${nameOf(number + 23)} ${chance.pick(LAST_NAMES)}`
    // A company drops the first name: for customer 5, Wilson Quintero and a drawn surname become,
    // for instance, Hotel Quintero and that surname.
    const name = isCompany ? `${chance.pick(TRADES)} ${person.split(" ").slice(1).join(" ")}` : person
    const street = `${chance.pick(["Calle", "Carrera"])} ${chance.between(1, 90)}`
    const id = rows.add("customers", {
      name,
      person_type: isCompany ? "COMPANY" : "INDIVIDUAL",
      doc_number: String((isCompany ? 900_100_000 : 1_085_200_000) + number * 173),
      phone: `3${chance.between(10, 21)}${chance.between(1_000_000, 9_999_999)}`,
      address: chance.oneIn(4) ? null : `${street} # ${chance.between(1, 60)}-${chance.between(10, 99)}`,
      created_at: since,
      ...author,
    })
    return { id, name }
  })
  // Sales refer to these ids, so the rows must be stored before the list is handed out.
  await rows.flush()
  return customers
}
