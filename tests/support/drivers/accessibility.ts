import axe from "axe-core"
import type { Page } from "puppeteer-core"

/**
 * What stands in the way of somebody who reads with a screen reader or sees little: missing names, wrong roles,
 * weak contrast, in light and in dark. With TENDALIX_PICTURES naming a folder, both views are saved there too.
 */
export async function findBarriers(page: Page, pictureName: string): Promise<string[]> {
  if (!(await page.evaluate("'axe' in window"))) await page.evaluate(axe.source)
  // What is being read again stands dimmed until it has arrived.
  await page.waitForSelector(".opacity-60, [data-refreshing=true]", { hidden: true })
  const wasDark = await page.evaluate(() => document.documentElement.classList.contains("dark"))
  const barriers: string[] = []
  for (const dark of [!wasDark, wasDark]) {
    const view = dark ? "dark" : "light"
    barriers.push(...(await page.evaluate(inspect, dark)).map((barrier) => `${view}: ${barrier}`))
    const folder = process.env.TENDALIX_PICTURES
    if (folder) await page.screenshot({ path: `${folder}/${pictureName}-${view}.png` })
  }
  return barriers
}

async function inspect(dark: boolean): Promise<string[]> {
  document.documentElement.classList.toggle("dark", dark)
  // Colours are measured at rest. An inherited colour sets off the next transition as its own ends.
  const still = document.createElement("style")
  still.textContent = "*, ::before, ::after { transition: none !important; animation: none !important }"
  document.head.append(still)
  const { violations } = await (window as unknown as { axe: typeof axe }).axe.run({
    runOnly: ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa"],
    resultTypes: ["violations"],
  })
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, any }) => `${id} ${html.slice(0, 140)} ${any[0]?.message ?? ""}`),
  )
}
