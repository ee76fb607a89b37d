import puppeteer from "puppeteer-core"
import { expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { setDarkMode, startBrowser } from "./browser.ts"

useFreshDataFolder()

test("an ordinary user's browser keeps its sandbox, warns of nothing, and starts dark in dark mode", async () => {
  vi.stubEnv("DISPLAY", ":0")
  vi.spyOn(process as { getuid(): number }, "getuid").mockReturnValue(1000)
  const launch = vi.spyOn(puppeteer, "launch").mockRejectedValue(new Error("not started"))
  setDarkMode(true)
  await expect(startBrowser(1)).rejects.toThrow("No se pudo iniciar el navegador")
  const values = launch.mock.lastCall?.[0]?.args
  expect(values).toEqual(expect.arrayContaining(["--test-type", "--force-dark-mode"]))
  expect(values).not.toContain("--no-sandbox")
})
