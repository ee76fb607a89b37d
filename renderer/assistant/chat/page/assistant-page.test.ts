/*
 * Drives the assistant's page in a browser, against answers set by each test instead of a real
 * service. The tests go from whether the assistant is offered at all, through picking a suggestion
 * and running out of questions, to sending a file. They check what is on the screen, what has the
 * focus and which requests were made. Many steps wait for a text or poll the focus first, because
 * the page settles some time after a key is pressed.
 */
import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { findBarriers } from "../../../../tests/support/drivers/accessibility.ts"
import { activate, focusedName, pressEnter, waitForText } from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../../tests/support/drivers/screen.ts"
import { profileOf } from "../../../../tests/support/fixtures/people.ts"

/**
 * A working assistant with a single tool, which is why its button is later looked for with "(1)".
 */
const status = { enabled: true, defaultModel: "gemini-flash-latest", tools: [{ name: "get_debtors" }] }

/**
 * Opens a route in cloud mode. The answers given come last, so a test can replace a default one,
 * such as the status, and keep the rest.
 */
const openInCloud = (route: string, answers: Record<string, unknown> = {}) =>
  openScreen(route, {
    channels: { "config:get-mode": () => "cloud" },
    answers: {
      "GET /ai/status": status,
      "GET /ai/greeting": { text: " MERCADO EL LAUREL va bien hoy. " },
      "GET /sales-bot/access": { enabled: false },
      ...answers,
    },
  })

const goTo = (page: Page, route: string) =>
  page.evaluate((route) => {
    // Moves within the running app without loading it again, so the requests noted so far still
    // count.
    location.hash = route
  }, route)
const typed = (page: Page) => page.$eval("textarea", (field) => field.value)

test("locally nothing is asked of the assistant, and its page says why", async () => {
  await using screen = await openScreen("/dashboard/ai")
  await waitForText(screen.page, "Ixel funciona en modo nube")
  expect(await screen.page.$eval("textarea", (field) => field.disabled && field.placeholder)).toBe(
    "Ixel no está disponible",
  )
  expect(await findBarriers(screen.page, "assistant-local")).toEqual([])
  // Leaving for another page shows that the button is missing there too, and that the walk through
  // both pages made no request to the assistant.
  await goTo(screen.page, "/dashboard/settings")
  await waitForText(screen.page, "Configuraciones")
  expect(await screen.page.$(".assistant-fab")).toBeNull()
  expect(screen.asked.filter(({ what }) => what.includes("/ai"))).toEqual([])
})

test("the button on every page leads to a chat that a suggestion begins", async () => {
  await using screen = await openInCloud("/dashboard/settings")
  const { page } = screen
  await activate(page, "Abrir el asistente Ixel")
  await waitForText(page, "Hola, Marcela")
  // The button leads to this page, so it is not drawn on it.
  expect(await page.$(".assistant-fab")).toBeNull()
  await page.waitForSelector(".greeting b::-p-text(MERCADO EL LAUREL)")
  await expect.poll(() => focusedName(page)).toBe("Mensaje para Ixel")
  expect(await findBarriers(page, "assistant-start")).toEqual([])

  await activate(page, "Qué puede consultar Ixel (1)")
  await waitForText(page, "get_debtors")
  // The first round picks the suggestion as it is; the second types after it and picks it again.
  // The anchored pattern fails if " y algo más" survives, so the same suggestion must replace an
  // edited text.
  for (const edit of ["", " y algo más"]) {
    await page.keyboard.type(edit)
    await activate(page, "Cartera por cobrar")
    await expect.poll(() => focusedName(page)).toBe("Mensaje para Ixel")
    expect(await typed(page)).toMatch(/^¿Cuánto me deben .* más vieja\?$/)
  }

  // The suggestion's 76 characters are still in the field, so these make 8076, over the limit of
  // 8000. Hence the message is matched up to "8.0".
  await page.keyboard.sendCharacter("a".repeat(8000))
  await waitForText(page, " / 8.000")
  await pressEnter(page)
  await waitForText(page, "El mensaje es demasiado largo (8.0")
  // One character less is still too long: the alert goes because the text was edited, not because
  // it fits.
  await page.keyboard.press("Backspace")
  await page.waitForSelector('.composer [role="alert"]', { hidden: true })
})

test("without an assistant there is no button, and its address leads home", async () => {
  // The text "true" is not the boolean, and must count as no assistant.
  await using screen = await openInCloud("/dashboard/ai", {
    "GET /ai/status": { ...status, enabled: "true" },
  })
  const { page } = screen
  await page.waitForFunction(() => location.hash === "#/dashboard")
  await goTo(page, "/dashboard/settings")
  await waitForText(page, "Configuraciones")
  expect(await page.$(".assistant-fab")).toBeNull()

  const lender = profileOf("owner")
  // A business in this mode must not even ask for the status, though the service would say that it
  // is enabled.
  lender.company_profile.primary!.pos_mode = "lender"
  await using lending = await openInCloud("/dashboard/settings", { "GET /auth/profile": lender })
  await waitForText(lending.page, "Configuraciones")
  expect(lending.asked.filter(({ what }) => what.includes("/ai"))).toEqual([])
})

test("a status that can't be read leaves the chat usable; one without questions left does not", async () => {
  const refuse = () => {
    throw new Refusal(500, "Error interno")
  }
  // With no status there is no greeting to ask for, so the text awaited next is the one built
  // locally.
  await using screen = await openInCloud("/dashboard/ai", { "GET /ai/status": refuse })
  await waitForText(screen.page, "Soy Ixel, el asistente de Mercado El Laurel.")
  expect(await screen.page.$eval("textarea", (field) => field.disabled)).toBe(false)

  const credits = { daily_limit: 20, used_today: 20, remaining: 0 }
  await using out = await openInCloud("/dashboard/ai", { "GET /ai/status": { ...status, credits } })
  await waitForText(out.page, "Ya consumiste tus consultas de hoy")
  // A suggestion still fills the field while it is disabled; it just can't be sent.
  await activate(out.page, "¿Cómo vamos hoy?")
  await expect.poll(() => typed(out.page)).toContain("Dame el resumen de hoy")
  expect(await out.page.$eval("textarea", (field) => field.disabled && field.placeholder)).toBe(
    "Sin consultas disponibles por hoy",
  )
})

test("a pasted file that could not be uploaded holds the question back until it is", async () => {
  const answers: Record<string, unknown> = {
    "POST /ai/attachments": () => {
      throw new Refusal(413, "Muy grande")
    },
  }
  await using screen = await openInCloud("/dashboard/ai", answers)
  const { page } = screen
  // The paste goes to whatever has the focus, so the field must have it first.
  await expect.poll(() => focusedName(page)).toBe("Mensaje para Ixel")
  await page.evaluate(() => {
    const clipboardData = new DataTransfer()
    clipboardData.items.add(new File(["%PDF"], "factura.pdf", { type: "application/pdf" }))
    // Text that comes along with a file must not end up in the field, as the exact value checked
    // below shows.
    clipboardData.setData("text/plain", "texto que la acompaña")
    const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true })
    document.activeElement!.dispatchEvent(paste)
  })
  // The file has four bytes, so this message can only come from the 413 of the service.
  await waitForText(page, "El archivo supera el máximo de 15 MB.")
  await waitForText(page, "Reintenta o quita los archivos con error para poder enviar.")
  await page.keyboard.type("¿Qué dice?")
  // Enter must neither send the question nor lose it while a file has failed.
  await pressEnter(page)
  expect(await typed(page)).toBe("¿Qué dice?")

  // Replaced on the open screen, so the retry succeeds where the first upload was refused.
  screen.answers["POST /ai/attachments"] = {
    ...{ id: "f1", file_name: "factura.pdf", mime_type: "application/pdf", size_bytes: 4 },
    expires_at: "2099-01-01T00:00:00Z",
  }
  await activate(page, "Reintentar factura.pdf")
  await page.waitForSelector('[aria-label="Enviar (Enter)"]:enabled')
  // Sends from the field once the button is enabled. The request must carry the id that the upload
  // returned, and not the file itself.
  await activate(page, "Mensaje para Ixel")
  await page.waitForSelector(".question ::-p-text(factura.pdf)")
  expect(await typed(page)).toBe("")
  await expect
    .poll(() => screen.asked.find(({ what }) => what === "POST /ai/chat")?.values)
    .toEqual([{ turns: [{ role: "user", content: "¿Qué dice?", attachment_ids: ["f1"] }] }])
})
