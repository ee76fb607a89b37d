/*
 * Checks, without a network, how the assistant's status is read, when it closes the page and which
 * model name it leads to. Malformed input is expected to give defaults, not exceptions.
 */
import { expect, test } from "vitest"
import { readAiStatus, shouldBlockAiRoute } from "./ai-status.ts"
import { resolveDisplayModel } from "./display-model.ts"

test("takes what the status leaves out or garbles for not said", () => {
  const nothing = { enabled: false, assistantName: "", defaultModel: "", tools: [], credits: null }
  // Nothing is converted: the string "true" does not enable the assistant, and credits with only
  // one of their numbers become null.
  const wrong = {
    enabled: "true",
    assistantName: 7,
    defaultModel: null,
    tools: {},
    credits: { remaining: 3 },
  }
  expect([undefined, {}, wrong].map(readAiStatus)).toEqual([nothing, nothing, nothing])

  // Of these four only the first has a usable name, so the others are dropped one by one. Its
  // missing label is filled with the name.
  const tools = [{ name: "get_daily_summary" }, { label: "Sin nombre" }, "search", { name: "" }]
  const credits = { daily_limit: 20, used_today: 1, remaining: 19 }
  expect(readAiStatus({ enabled: true, assistantName: "Lía", tools, credits })).toEqual({
    ...{ enabled: true, assistantName: "Lía", defaultModel: "", credits },
    tools: [{ name: "get_daily_summary", label: "get_daily_summary", summary: "" }],
  })
})

test("turns the page away only once the cloud has said that there is no assistant", () => {
  expect(shouldBlockAiRoute(true, false, false)).toBe(true)
  // Undefined means that no status has come, which is not a refusal.
  expect(shouldBlockAiRoute(true, false, undefined)).toBe(false)
  expect(shouldBlockAiRoute(true, true, false)).toBe(false)
  expect(shouldBlockAiRoute(false, false, false)).toBe(false)
})

test("names the model that answers, known or not", () => {
  const nameOf = (defaultModel: string) => resolveDisplayModel({ defaultModel })
  expect(nameOf(" gemini-pro-latest ")).toEqual({
    ...{ model: "gemini-pro-latest", name: "Gemini Pro", hint: "Análisis más profundo" },
  })
  expect(nameOf("gemini-9")).toMatchObject({ name: "gemini-9", hint: "Modelo de Google Gemini" })
  expect(nameOf("constructor")).toMatchObject({ name: "constructor" })
  expect([nameOf("  "), resolveDisplayModel(undefined)]).toEqual([null, null])
})
