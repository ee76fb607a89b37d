import type { MessageBoxType } from "../../common/machine/message-box.ts"

/** A message box as the page draws it. */
export interface DrawnBox {
  id: number
  type: MessageBoxType
  title: string
  message: string
  detail: string
  buttons: string[]
  defaultId: number
  cancelId: number
  /** Set when the box has a window to itself: then its colours cannot follow the page below. */
  alone?: { dark: boolean }
}

/**
 * The look of what the shell draws above a page. The page's styles reach only the host, and win there: with the
 * class "dark" it would get the page's variables in place of these.
 */
export const shellColours = `
:host {
  all: initial;
  --surface: hsl(0 0% 100%); --ink: hsl(228 32% 13%); --quiet: hsl(226 9% 38%); --line: hsl(228 32% 13% / .2);
  --hover: hsl(230 48% 95%); --action: hsl(231 60% 46%); --ring: hsl(231 70% 54%); --scrim: hsl(230 42% 9% / .46);
  --info: hsl(198 90% 29%); --question: hsl(231 60% 46%); --warning: hsl(30 92% 31%); --error: hsl(354 70% 43%);
  --shadow: 0 28px 70px -16px hsl(228 40% 18% / .42), 0 6px 18px hsl(228 40% 18% / .12);
  --font: 14px/20px "Segoe UI Variable Text", "Segoe UI", -apple-system, BlinkMacSystemFont, Inter, "Noto Sans",
    "Open Sans", Ubuntu, Cantarell, "Liberation Sans", Arial, sans-serif;
  color-scheme: light;
}
:host([data-dark]) {
  --surface: hsl(228 16% 14.5%); --ink: hsl(42 16% 92%); --quiet: hsl(228 10% 69%); --line: hsl(42 16% 92% / .2);
  --hover: hsl(229 24% 20%); --action: hsl(231 62% 56%); --ring: hsl(229 92% 76%); --scrim: hsl(230 42% 9% / .66);
  --info: hsl(194 72% 64%); --question: hsl(229 92% 76%); --warning: hsl(40 88% 64%); --error: hsl(2 88% 74%);
  --shadow: 0 30px 80px -12px hsl(230 60% 2% / .85), 0 0 0 1px hsl(0 0% 100% / .07);
  color-scheme: dark;
}`

export const boxStyle = `${shellColours}
dialog {
  box-sizing: border-box; width: min(440px, calc(100vw - 32px)); max-height: calc(100vh - 32px); padding: 24px;
  border: 0; outline: 0; border-radius: 16px; background: var(--surface); color: var(--ink); box-shadow: var(--shadow);
  font: var(--font);
}
dialog[open] { display: grid; grid-template: minmax(0, 1fr) auto / auto minmax(0, 1fr); gap: 24px 16px; animation: enter 200ms cubic-bezier(.23, 1, .32, 1); }
dialog::backdrop { background: var(--scrim); }
:host(.alone) dialog::backdrop { background: var(--surface); }
:host(.alone) dialog { width: 100vw; max-width: none; height: 100vh; max-height: none; border-radius: 0; box-shadow: none; animation: none; }
svg { width: 22px; height: 22px; margin-top: 1px; fill: none; stroke: var(--tone); stroke-width: 2; stroke-linecap: round; stroke-linejoin: round; }
section { grid-column: 2; overflow: auto; overflow-wrap: anywhere; white-space: pre-line; }
dialog:not(:has(svg)) section { grid-column: 1 / -1; }
h2 { margin: 0 0 6px; font-size: 18px; line-height: 24px; font-weight: 650; letter-spacing: -.01em; }
p { margin: 0; }
p + p { margin-top: 8px; color: var(--quiet); font-size: 13px; line-height: 18px; }
p.ignored { color: var(--warning); font-weight: 600; }
footer { grid-column: 1 / -1; display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; }
button {
  min-width: 76px; min-height: 36px; padding: 6px 16px; border: 1px solid var(--line); border-radius: 8px;
  background: transparent; color: inherit; font: inherit; font-weight: 500; cursor: pointer;
  transition: background-color 150ms, transform 100ms;
}
button:hover { background: var(--hover); }
button.main { border-color: transparent; background: var(--action); color: #fff; font-weight: 600; }
button.main:hover { background: color-mix(in srgb, var(--action) 88%, var(--surface)); }
button:active { transform: scale(.98); }
button:focus { outline: 2px solid var(--ring); outline-offset: 2px; }
@keyframes enter { from { opacity: 0; transform: scale(.95); } }
@media (prefers-reduced-motion: reduce) { * { animation: none !important; transition: none !important; } }
`

/**
 * Draws a box above everything in the page. Runs there in the shell's own world and travels as text, like the
 * functions of the page agent.
 */
export function drawBox(box: DrawnBox, style: string): void {
  const world = globalThis as unknown as {
    reportToShell(text: string): void
    /** The keys of the page belong to the box on top. */
    boxKeys?: ((event: KeyboardEvent) => void)[]
    /** When Enter or the space bar was last pressed, in the page or in a box. */
    pressedAt?: number
  }
  if (!document.documentElement) {
    document.addEventListener("readystatechange", () => drawBox(box, style), { once: true })
    return
  }

  const icons = {
    none: [],
    info: ["M12 2a10 10 0 1 0 0 20a10 10 0 1 0 0-20z", "M12 16v-4", "M12 8h.01"],
    question: [
      "M12 2a10 10 0 1 0 0 20a10 10 0 1 0 0-20z",
      "M9.1 9a3 3 0 0 1 5.8 1c0 2-3 3-3 3",
      "M12 17h.01",
    ],
    warning: [
      "m21.7 18-8-14a2 2 0 0 0-3.5 0l-8 14A2 2 0 0 0 4 21h16a2 2 0 0 0 1.7-3z",
      "M12 9v4",
      "M12 17h.01",
    ],
    error: ["M12 2a10 10 0 1 0 0 20a10 10 0 1 0 0-20z", "m15 9-6 6", "m9 9 6 6"],
  }

  const host = document.createElement("div")
  const root = host.attachShadow({ mode: "closed" })
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(style)
  root.adoptedStyleSheets = [sheet]
  const dark = box.alone ? box.alone.dark : document.documentElement.classList.contains("dark")
  host.toggleAttribute("data-dark", dark)
  host.classList.toggle("alone", Boolean(box.alone))

  const add = <K extends keyof HTMLElementTagNameMap>(parent: Element, name: K, text = "") => {
    const element = document.createElement(name)
    element.textContent = text
    parent.append(element)
    return element
  }
  const dialog = document.createElement("dialog")
  dialog.role = "alertdialog"
  dialog.tabIndex = -1
  root.append(dialog)
  if (icons[box.type].length) {
    const icon = document.createElementNS("http://www.w3.org/2000/svg", "svg")
    icon.setAttribute("viewBox", "0 0 24 24")
    icon.style.setProperty("--tone", `var(--${box.type})`)
    for (const line of icons[box.type]) {
      const path = document.createElementNS("http://www.w3.org/2000/svg", "path")
      path.setAttribute("d", line)
      icon.append(path)
    }
    dialog.append(icon)
  }
  const text = add(dialog, "section")
  if (box.title) {
    add(text, "h2", box.title)
    dialog.ariaLabel = box.title
  }
  add(text, "p", box.message)
  if (box.detail) add(text, "p", box.detail)

  /** Whoever answers with two quick taps would press with the second what lay below: a product, on a guest's bill. */
  const dropSecondClick = () => {
    const watch = new AbortController()
    const drop = (event: MouseEvent) => {
      if (event.detail < 2) return watch.abort()
      event.preventDefault()
      event.stopPropagation()
    }
    for (const type of ["mousedown", "click"] as const)
      window.addEventListener(type, drop, { capture: true, signal: watch.signal })
  }
  const answer = (choice: number) => {
    dialog.close()
    host.remove()
    dropSecondClick()
    world.boxKeys = world.boxKeys?.filter((handler) => handler !== onKey)
    world.reportToShell(JSON.stringify({ type: "answer", box: box.id, choice }))
  }
  // The first choice stands at the right end, where the main action always is; Tab still runs from left to right.
  const footer = add(dialog, "footer")
  const buttons = box.buttons.map((label, choice) => {
    const button = document.createElement("button")
    button.textContent = label
    button.type = "button"
    // The second click of a double one was meant for what lay here before.
    button.addEventListener("click", (event) => event.detail > 1 || answer(choice))
    footer.prepend(button)
    return button
  })
  buttons[box.defaultId]?.classList.add("main")

  const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }
  const scannerEndsWithinMs = 120
  let lastCharacterAt = Number.NEGATIVE_INFINITY
  /** The characters that came one after the other at that pace. A person's slip is shorter than any code. */
  let burst = 0
  let ignored: HTMLElement | undefined
  const tellIgnored = () => {
    ignored ??= add(text, "p", "Código ignorado: termina primero lo que tienes abierto.")
    ignored.className = "ignored"
    ignored.role = "alert"
  }
  const onKey = (event: KeyboardEvent) => {
    // The key that raised the question, still held down, is no answer to it; nor is the key that ends a scanned code.
    const endsScan =
      /^(Enter|Tab)$/.test(event.key) && event.timeStamp - lastCharacterAt < scannerEndsWithinMs
    if (event.type === "keydown" && event.key.length === 1) {
      burst = event.timeStamp - lastCharacterAt < scannerEndsWithinMs ? burst + 1 : 1
      lastCharacterAt = event.timeStamp
    } else if (event.type === "keydown" && endsScan && burst > 2) tellIgnored()
    if (event.repeat || endsScan) return event.preventDefault()
    const step = event.key === "Tab" ? (event.shiftKey ? -1 : 1) : steps[event.key]
    if (event.type !== "keydown" || !step) return
    const row = [...footer.children] as HTMLElement[]
    const current = root.activeElement === dialog ? buttons[box.defaultId] : root.activeElement
    const next = row.indexOf(current as HTMLElement) + step
    row[(next + row.length) % row.length]?.focus()
    event.preventDefault()
  }
  // The second half of a double press is no answer: until it is over, the keyboard is on none of the buttons.
  const doublePressMs = 300
  const focusDefault = () => {
    if (root.activeElement !== dialog) return
    const early = (world.pressedAt ?? Number.NEGATIVE_INFINITY) + doublePressMs - performance.now()
    if (early > 0) setTimeout(focusDefault, early)
    else buttons[box.defaultId]?.focus()
  }
  // Again when a box above this one has closed.
  dialog.addEventListener("focus", focusDefault)
  dialog.addEventListener("cancel", (event) => {
    event.preventDefault()
    answer(box.cancelId)
  })
  // The page below must not take a click in the box for one beside its own dialog.
  for (const type of [
    "pointerdown",
    "mousedown",
    "touchstart",
    "click",
    "focusin",
    "focusout",
    "wheel",
    "touchmove",
  ])
    host.addEventListener(type, (event) => event.stopPropagation())

  world.boxKeys = [...(world.boxKeys ?? []), onKey]
  document.documentElement.append(host)
  dialog.showModal()
  dialog.focus()
  // A window that waits behind another hears of no focus.
  focusDefault()
}
