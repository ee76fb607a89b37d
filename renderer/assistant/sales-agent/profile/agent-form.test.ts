/*
 * Pins down how a stored sales agent profile becomes a form, when a form counts as changed, and
 * what may be sent. The cases for agent-form.ts build on one base form made from a profile with
 * just a name, so its other fields hold the defaults. The rest call the helpers of agent-values.ts
 * directly: the limit, the payment lists and the added ideas.
 */
import { expect, test } from "vitest"
import { hasUnsavedChanges, toAgentSettingsForm, validateAgentSettings } from "./agent-form.ts"
import {
  appendExample,
  describePaymentMethods,
  normalizePaymentMethods,
  resolveOffTopicLimit,
  togglePaymentMethod,
} from "./agent-values.ts"

const form = toAgentSettingsForm({ bot_name: "Valentina" })

test("what a stored profile lacks or holds wrongly has its default, which is no change", () => {
  // Covers both kinds of bad value: null, and values of the right type that are no option or out
  // of range, such as 11 against a maximum of 10.
  const stored = {
    bot_name: null,
    personality: "gruñón",
    stock_policy: null,
    payment_methods: ["bitcoin"],
    off_topic_limit: 11,
  }
  const read = toAgentSettingsForm(stored)
  expect(read).toEqual({
    bot_name: "",
    personality: "amable_profesional",
    stock_policy: "inform",
    greeting_style: "",
    selling_style: "",
    closing_style: "",
    payment_methods: ["cash", "bank_transfer"],
    payment_instructions: "",
    delivery_modes: ["pickup", "delivery"],
    pickup_address: "",
    off_topic_limit: 3,
  })
  // Defaults filled in on reading must not make an untouched form look edited.
  expect(hasUnsavedChanges(read, toAgentSettingsForm({}))).toBe(false)
})

// The string "5" gives 3, not 5, because nothing is converted; 0 is a valid limit and must not be
// mistaken for a missing one.
test.each([
  [-1, 3],
  [0, 0],
  [4, 4],
  [10, 10],
  [2.5, 3],
  ["5", 3],
  [undefined, 3],
])("a limit of %j counts as %i", (stored, limit) => expect(resolveOffTopicLimit(stored)).toBe(limit))

test("white space is no change, except inside the name; what is sent stands on one line", () => {
  const saved = { ...form, greeting_style: "Saluda breve" }
  const typed = { ...saved, bot_name: " Valentina ", greeting_style: "Saluda\n  breve\n" }
  expect(hasUnsavedChanges(typed, saved)).toBe(false)
  expect(hasUnsavedChanges({ ...saved, bot_name: "Valen tina" }, saved)).toBe(true)
  // The payload equals saved as a whole because the defaults in form are already in the shape that
  // is sent.
  expect(validateAgentSettings(typed)).toEqual({ payload: saved })
})

test("each field that can't be saved says why", () => {
  // closing_style has 502 characters as typed, but 499 once its trailing spaces are gone, so it is
  // missing from the errors: the limits apply to the text that is sent.
  expect(
    validateAgentSettings({
      ...form,
      bot_name: "  ",
      selling_style: "a".repeat(501),
      closing_style: `${"a ".repeat(250)}  `,
      payment_instructions: "a".repeat(301),
      pickup_address: "a".repeat(251),
    }),
  ).toEqual({
    errors: {
      bot_name: "Ponle un nombre a tu agente (así se presenta en el chat).",
      selling_style: "Máximo 500 caracteres.",
      payment_instructions: "Máximo 300 caracteres.",
      pickup_address: "Máximo 250 caracteres.",
    },
  })
  // The name needs a second call, since an empty one and one that is too long exclude each other.
  expect(validateAgentSettings({ ...form, bot_name: "a".repeat(61) })).toEqual({
    errors: { bot_name: "El nombre no puede superar 60 caracteres." },
  })
})

test("the payment methods keep their order, and the last one stays", () => {
  expect(normalizePaymentMethods(["credit_card", "cash", "cash", "bitcoin"])).toEqual(["cash", "credit_card"])
  expect(togglePaymentMethod(["bank_transfer", "credit_card"], "cash")).toEqual([
    "cash",
    "bank_transfer",
    "credit_card",
  ])
  expect(togglePaymentMethod(["cash", "credit_card"], "cash")).toEqual(["credit_card"])
  expect(togglePaymentMethod(["cash"], "cash")).toEqual(["cash"])
  expect(describePaymentMethods(["debit_card", "cash", "bank_transfer"])).toBe(
    "efectivo, transferencia y tarjeta débito",
  )
  expect(describePaymentMethods(["cash"])).toBe("efectivo")
})

// In the last row 495 characters, a space and the 7 of the idea make 503, over the limit of 500.
// There, and where the idea is already present, the text comes back as it was, trailing space
// included.
test.each([
  ["", "Saluda.", "Saluda."],
  ["Hola.  \n", "Saluda.", "Hola. Saluda."],
  ["Hola. Saluda. ", "Saluda.", "Hola. Saluda. "],
  ["a".repeat(495), "Saluda.", "a".repeat(495)],
])("to %j the idea %j gives %j", (current, idea, text) => expect(appendExample(current, idea)).toBe(text))
