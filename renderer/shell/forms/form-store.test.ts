/*
 * Checks what the form store refuses while it saves and what it resets on opening. The tests share
 * one store and run in order, so each begins with the state that the one before has left.
 */
import { expect, test, vi } from "vitest"
import { createFormStore } from "./form-store.ts"

/**
 * The getter itself: each `form()` reads the state of that moment.
 */
const form = createFormStore().getState

test("while it saves, a form neither closes, nor opens on another record, nor saves twice", async () => {
  const answer = Promise.withResolvers<void>()
  const work = vi.fn(() => answer.promise)
  form().open("convert", 4)
  const saving = form().save(work, "Falló")
  form().close()
  form().openEdit(9)
  // Returns at once without calling `work`, since `isSaving` is still true.
  await form().save(work, "Falló")
  expect(form()).toMatchObject({ isOpen: true, mode: "convert", editId: 4 })

  answer.resolve()
  await saving
  // Refused as well, now because the form is closed, so the count stays at 1.
  await form().save(work, "Falló")
  expect([form().isOpen, work.mock.calls.length]).toEqual([false, 1])
})

test("a failed save keeps the form with its reason, which the next opening forgets", async () => {
  form().openEdit(4)
  await form().save(() => Promise.reject(new Error("")), "Falló")
  expect(form()).toMatchObject({ isOpen: true, isSaving: false, error: "Falló" })
  // Without an id the asked mode is dropped and "create" stands.
  form().open("convert", undefined)
  expect(form()).toMatchObject({ mode: "create", editId: null, error: null })
})

test("work that is given up keeps the form without a reason, and the next opening forgets its subject", async () => {
  form().openFor("Rosalba")
  await form().save(async () => false, "Falló")
  expect(form()).toMatchObject({ isOpen: true, isSaving: false, error: null, subject: "Rosalba" })
  form().openCreate()
  expect(form().subject).toBeUndefined()
})
