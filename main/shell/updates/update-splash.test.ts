/*
 * Opens the splash with an empty set of test pages, waits until its warning text is drawn, and
 * checks origin and title, so the window must render without a served file.
 */
import { expect, onTestFinished, test } from "vitest"
import { PAGE_ORIGIN } from "../../../platform/windows/browser.ts"
import { waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { pageOf, startTestWindows } from "../../../tests/support/drivers/windows.ts"
import { createUpdateInstallSplash } from "./update-splash.ts"

test("the splash needs no file of the screens, and has their origin: on another it would flash white", async () => {
  onTestFinished(await startTestWindows({}))
  const page = await pageOf(createUpdateInstallSplash())
  await waitForText(page, "No apagues el equipo")
  expect([new URL(page.url()).origin, await page.title()]).toEqual([PAGE_ORIGIN, "Tendalix"])
})
