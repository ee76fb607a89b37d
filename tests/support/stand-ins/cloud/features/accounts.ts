/*
 * Accounts are registered, signed in and recovered here on top of a single shop database. Sign-up
 * keeps the address and password in memory and creates the owner in the database only when there
 * is none; from then on each registered address opens a session of that owner. Sign-in is wrapped,
 * so that addresses not registered here go on to the handler beneath. Recovery works in two steps
 * through `mails`: the first leaves a token there and the second spends it.
 */
import { randomUUID } from "node:crypto"
import { z } from "zod"
import type { LoginResult } from "../../../../../common/access/profile.ts"
import { conflict, invalidInput } from "../../../../../common/business-error.ts"
import { hash } from "../../../../../main/access/passwords.ts"
import {
  countOwners,
  createFirstOwner,
  normalizeEmail,
} from "../../../../../main/access/sign-in/first-owner.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import { generateToken } from "../../../../../main/identity/tokens.ts"
import { Refusal } from "../../refusal.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

const text = z.string().min(1)
/**
 * Every address passes through this, so the keys of `registered`, the mails and the lookups in
 * `users` share one form.
 */
const email = text.transform(normalizeEmail)
const PUBLIC = { access: "public" } as const

const findUser = (address: string) =>
  getDataSource().selectFrom("users").select("id").where("email", "=", address).executeTakeFirst()

/**
 * The address only fills in the `email` of the answer; the token and the rest come from the
 * owner's row. It throws while there is no owner.
 */
async function ownersSession(address: string): Promise<LoginResult> {
  const { id, name, lastname, type } = await getDataSource()
    .selectFrom("users")
    .selectAll()
    .where("type", "=", "owner")
    .executeTakeFirstOrThrow()
  const access_token = await generateToken({ user_id: id, name, lastname, type, account: "user" })
  return { access_token, user: { id, name, lastname, email: address, type } }
}

/**
 * Sign-up and password recovery. There is one database, so every account that is registered here leads to its owner;
 * and that owner's address counts as free for a shop that moves to the cloud, whose database it is too.
 */
export default function accounts(cloud: Cloud) {
  const state = {
    /** Passwords by address. */
    registered: new Map<string, string>(),
    /** The links of recovery that were mailed and are not used yet. */
    mails: [] as { email: string; token: string }[],
  }

  cloud.route(
    "POST /auth/check",
    ({ body }) => ({ available: !state.registered.has(strictly(body, { email }).email) }),
    PUBLIC,
  )

  cloud.route(
    "POST /auth/register",
    async ({ body }) => {
      // The flag is split off so that `owner` holds just the fields that `createFirstOwner` is
      // given.
      const { from_offline_migration, ...owner } = strictly(body, {
        ...{ name: text, lastname: text, email, password: text, company_name: text },
        from_offline_migration: z.boolean().optional(),
      })
      // An address registered here is taken in any case. One that is only in `users` is taken too,
      // unless the shop is moving, since it is then the owner's own.
      if (state.registered.has(owner.email) || (!from_offline_migration && (await findUser(owner.email)))) {
        throw conflict("Este correo ya está registrado", "EMAIL_TAKEN")
      }
      // This must come before `ownersSession`, which needs an owner's row. A second sign-up skips
      // it and gets a session of the owner who is already there.
      if ((await countOwners()) === 0) await createFirstOwner(owner)
      state.registered.set(owner.email, owner.password)
      return { email: owner.email, ...(await ownersSession(owner.email)) }
    },
    { ...PUBLIC, status: 201 },
  )

  cloud.around("POST /auth/user", ({ body }, next) => {
    const { username, password } = strictly(body, { username: email, password: text })
    if (!state.registered.has(username)) return next()
    if (state.registered.get(username) !== password) throw new Refusal(401, "INVALID_PASSWORD")
    return ownersSession(username)
  })

  cloud.route(
    "POST /auth/forgot-password",
    async ({ body }) => {
      const asked = strictly(body, { email })
      // The answer is the same whether or not the address is known; only `mails` shows the
      // difference.
      if (state.registered.has(asked.email) || (await findUser(asked.email))) {
        state.mails.push({ ...asked, token: randomUUID() })
      }
      return asked
    },
    PUBLIC,
  )

  cloud.route(
    "POST /auth/reset-password",
    async ({ body }) => {
      const { token, password } = strictly(body, { token: text, password: text })
      const mail = state.mails.find((sent) => sent.token === token)
      if (!mail) throw invalidInput("El enlace no es válido o ya expiró.")
      // The link goes before the password is changed, so it works once: a second try finds no mail
      // and is refused.
      state.mails.splice(state.mails.indexOf(mail), 1)
      // The password may live in two places. A registered address is checked against the map at
      // sign-in, while the row in `users` keeps a hash. An address without a row leaves the update
      // below with nothing to change.
      if (state.registered.has(mail.email)) state.registered.set(mail.email, password)
      await getDataSource()
        .updateTable("users")
        .set({ password: await hash(password) })
        .where("email", "=", mail.email)
        .execute()
    },
    PUBLIC,
  )
  return state
}
