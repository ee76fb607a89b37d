/*
 * Checks the numbering series over REST, from the seeded prefixes to refused ones. The order of
 * the tests matters: the first takes a number from the ORDER series, and the next expects that
 * series to go on at 2 under its new prefix. Refusals are tried on the PURCHASE series, which
 * therefore keeps its own prefix.
 */
import { beforeAll, describe, expect, test } from "vitest"
import type { TicketSeries } from "../../../common/access/numbering.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { applySeeds } from "../../database/essential-seeds.ts"
import { inTransaction } from "../../database/transaction.ts"
import { takeNumber } from "../../sales/tickets/ticket-numbers.ts"

useTestDatabase()
const call = await startRestServer()
beforeAll(applySeeds)

const list = async (): Promise<TicketSeries[]> =>
  (await call("GET /ticket-settings", { as: OWNER })).reply.payload
/**
 * Looks the id up by type on each call, so the tests don't rely on the ids that seeding gives.
 */
const change = async (type: string, prefix: unknown) => {
  const { id } = (await list()).find(({ ticket_type }) => ticket_type === type)!
  return call(`PUT /ticket-settings/${id}`, { as: OWNER, body: { prefix } })
}

test("every series shows its last number and the one that it really gives next", async () => {
  const before = await list()
  expect(before.map(({ next_preview }) => next_preview)).toEqual([
    "PED-KVR-1",
    "VEN-KVR-1",
    "NC-KVR-1",
    "ND-KVR-1",
    "COMP-KVR-1",
    "APC-KVR-1",
  ])
  // Takes a real number, to prove that the preview is what a document would get and that the count
  // then moves from 0 to 1.
  expect(await inTransaction((tx) => takeNumber(tx, "ORDER"))).toBe(before[0]!.next_preview)
  expect((await list())[0]).toMatchObject({ current_number: 1, next_preview: "PED-KVR-2" })
})

describe("a new prefix", () => {
  // " p1 " is trimmed and put in capitals. Sending the resulting P1 again must succeed with the
  // same answer: a series doesn't clash with its own prefix.
  test("goes on from the same number", async () => {
    const { status, reply } = await change("ORDER", " p1 ")
    expect(status).toBe(200)
    expect(reply.payload).toMatchObject({ ticket_type: "ORDER", prefix: "P1", next_preview: "P1-2" })
    expect(await change("ORDER", "P1")).toMatchObject({ status: 200, reply: { payload: reply.payload } })
  })

  // Some prefixes break several rules and fix which message wins: "-A_" is refused for its
  // underscore before its leading hyphen, and "A--B-" for its last hyphen before the double one.
  // "ven-kvr" clashes once it is in capitals.
  test.each([
    [undefined, "El prefijo es obligatorio."],
    ["  ", "El prefijo es obligatorio."],
    ["A", "El prefijo debe tener entre 2 y 32 caracteres."],
    ["A".repeat(33), "El prefijo debe tener entre 2 y 32 caracteres."],
    ["-A_", "El prefijo solo admite letras (A-Z), dígitos (0-9) y guiones."],
    ["AÑO", "El prefijo solo admite letras (A-Z), dígitos (0-9) y guiones."],
    ["-A", "El prefijo no puede empezar ni terminar con guión."],
    ["A--B-", "El prefijo no puede empezar ni terminar con guión."],
    ["A--B", "El prefijo no puede contener dos guiones consecutivos."],
    ["ven-kvr", "El prefijo VEN-KVR ya está en uso por otro consecutivo."],
  ])("%o is refused", async (prefix, error) => {
    expect(await change("PURCHASE", prefix)).toMatchObject({ status: 422, reply: { error } })
  })

  // Either request may win, so the statuses are sorted before they are compared.
  test("asked for by two series at once goes to one of them", async () => {
    const replies = await Promise.all([change("CREDIT_NOTE", "NOTA"), change("DEBIT_NOTE", "NOTA")])
    expect(replies.map(({ status }) => status).sort()).toEqual([200, 422])
  })

  // The prefix sent is valid, so the 404 can only come from the id.
  test.each(["0", "abc", "999"])("for series %s, which is none, is refused", async (id) => {
    expect(await call(`PUT /ticket-settings/${id}`, { as: OWNER, body: { prefix: "OK" } })).toMatchObject({
      status: 404,
      reply: { error: "Consecutivo no encontrado." },
    })
  })
})
