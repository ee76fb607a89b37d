/*
 * Checks the pure helpers behind the greeting: marking the business, and what is said when a name
 * is missing or blank.
 */
import { expect, test } from "vitest"
import { buildLocalGreeting, firstNameOf, highlightBusiness, resolveAssistantName } from "./greeting.ts"

test("picks out the business in a greeting, with the greeting's own capitals", () => {
  // Puts marked segments in brackets, so one list shows both the cuts and the emphasis.
  const marked = (text: string, business: string) =>
    highlightBusiness(text, business).map(({ text, emphasis }) => (emphasis ? `[${text}]` : text))
  // The name is trimmed, its parentheses are matched literally and its case is ignored.
  expect(marked("En LA ESQUINA (2) vendiste más. La Esquina (2) crece.", " la esquina (2) ")).toEqual([
    ...["En ", "[LA ESQUINA (2)]", " vendiste más. ", "[La Esquina (2)]", " crece."],
  ])
  // An empty greeting gives no segments, and a blank name leaves the text whole.
  expect([marked("", "Tienda"), marked("Hola", "  ")]).toEqual([[], ["Hola"]])
})

test("greets without what the profile and the status don't say", () => {
  expect([" Marcela  Ríos ", " ", undefined].map(firstNameOf)).toEqual([
    "Marcela",
    "Bienvenido",
    "Bienvenido",
  ])
  expect([" Lía ", "  "].map((assistantName) => resolveAssistantName({ assistantName }))).toEqual([
    "Lía",
    "Ixel",
  ])
  expect(buildLocalGreeting(" ", " ")).toMatch(/^Soy Ixel, el asistente de tu negocio\. Conozco/)
})
