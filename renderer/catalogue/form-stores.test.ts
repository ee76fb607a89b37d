/*
 * Checks the guards of a form store through the variant form: what it refuses while saving, and
 * what it keeps after a failure. Both tests share one store, so the first must leave it closed and
 * idle.
 */
import { expect, test, vi } from "vitest"
import { useVariantFormStore } from "./form-stores.ts"

const form = useVariantFormStore.getState

test("while it saves, a form neither closes, nor opens on another product, nor saves twice", async () => {
  const answer = Promise.withResolvers<void>()
  const work = vi.fn(() => answer.promise)
  form().openConvert(4)
  const saving = form().save(work, "Falló")
  form().close()
  form().openEdit(9)
  await form().save(work, "Falló")
  expect(form()).toMatchObject({ isOpen: true, mode: "convert", editId: 4 })

  answer.resolve()
  await saving
  // The form has closed by now, so this call must not run the work either: the count stays at 1.
  await form().save(work, "Falló")
  expect([form().isOpen, work.mock.calls.length]).toEqual([false, 1])
})

test("a failed save keeps the form with its reason, which the next opening forgets", async () => {
  form().openEdit(4)
  await form().save(() => Promise.reject(new Error("")), "Falló")
  expect(form()).toMatchObject({ isOpen: true, isSaving: false, error: "Falló" })
  form().open("convert", undefined)
  expect(form()).toMatchObject({ mode: "create", editId: null, error: null })
})
