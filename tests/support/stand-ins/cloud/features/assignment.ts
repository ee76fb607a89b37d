/*
 * Pending orders are lent to employees by way of a map in memory, and the answers about tickets
 * are extended with it. Assigning writes the map; the single ticket and the list read it through
 * `fieldsOf`. The list joins two readings: the caller's own tickets, and those handed to them,
 * read as the person who handed them over.
 */
import { z } from "zod"
import { BusinessError, notFound } from "../../../../../common/business-error.ts"
import { PERMISSION_KEYS } from "../../../../../common/permission-keys.ts"
import { parseTicketsListMode, type TicketListRow } from "../../../../../common/sales/ticket-list.ts"
import type { TicketView } from "../../../../../common/sales/ticket-view.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import { type CurrentUser, runWithHttpUser } from "../../../../../main/identity/acting-user.ts"
import { getTickets } from "../../../../../main/sales/tickets/ticket-list.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/** Orders that were handed to an employee to prepare. */
export default function assignment(cloud: Cloud) {
  /** By ticket. */
  const assigned = new Map<number, { userId: number; name: string; by: CurrentUser }>()
  // A ticket that nobody was given gets nulls, so both fields are present in every answer.
  const fieldsOf = (id: number) => ({
    assignedToUserId: assigned.get(id)?.userId ?? null,
    assignedToName: assigned.get(id)?.name ?? null,
  })

  cloud.route(
    "PATCH /sales/:id/assign",
    async ({ params, body, user, ask }) => {
      const { user_id: userId } = strictly(body, { user_id: z.int().nullable() })
      // The ticket is asked for at this moment, since it may have been sold, lent or voided after
      // the screen showed it.
      const { id, ticketType, isDeleted } = await ask<TicketView>(`GET /sales/${params.id}`)
      if (ticketType !== "ORDER" || isDeleted) throw new BusinessError("Solo se comparten pedidos pendientes")
      // The name is looked up before the map is written, so an unknown employee leaves the earlier
      // assignment standing. `by` is kept because the list needs somebody who may see the ticket.
      if (userId === null) assigned.delete(id)
      else assigned.set(id, { userId, name: await nameOfEmployee(userId), by: user })
      return fieldsOf(id)
    },
    { access: { allOf: PERMISSION_KEYS } },
  )

  cloud.around<TicketView>("GET /sales/:id", async (_request, next) => {
    const ticket = await next()
    const author = await getDataSource()
      .selectFrom("sale_invoices")
      .select("created_by_id as createdById")
      .where("id", "=", ticket.id)
      .executeTakeFirst()
    // If no invoice row is found, `author` is undefined and spreading it adds nothing.
    return { ...ticket, ...author, ...fieldsOf(ticket.id) }
  })

  // The real server shows a seller their own tickets only: the others are read as who handed them over.
  // A route, not a wrapper, so that those too get what every other feature adds to a ticket.
  cloud.route("GET /sales", async ({ user, query, ask }) => {
    const isMine = (id: number) => assigned.get(id)?.userId === user.user_id
    const own = await ask<TicketListRow[]>(`GET /sales?${new URLSearchParams(query)}`)
    // The first ticket found for this user decides in whose name the second list is read. Without
    // one there is nobody to read as, and that list stays empty.
    const by = assigned.values().find(({ userId }) => userId === user.user_id)?.by
    // The reading happens inside the callback, so the other identity holds for it alone and the
    // rest of the request stays the caller's.
    const all = by
      ? await runWithHttpUser(by, () => getTickets(10_000, parseTicketsListMode(query.mode)))
      : []
    // A ticket may be both the seller's own and assigned to them; it is then dropped here so that
    // it is not listed twice.
    const handed = all.filter(({ id }) => isMine(id) && !own.some((row) => row.id === id))
    return [...handed, ...own].map((row) => ({ ...row, ...fieldsOf(row.id), isAssignedToMe: isMine(row.id) }))
  })
  return { assigned }
}

async function nameOfEmployee(userId: number): Promise<string> {
  // An archived employee counts as not found, so no order can be handed to somebody who has left.
  const { name } = await getDataSource()
    .selectFrom("employees")
    .select("name")
    .where("user_id", "=", userId)
    .where("is_archived", "=", false)
    .executeTakeFirstOrThrow(() => notFound("Empleado no encontrado"))
  return name
}
