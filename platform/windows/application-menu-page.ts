import { shellColours } from "./message-box-page.ts"

export const menuStyle = `${shellColours}
nav {
  inset: 8px auto auto 8px; box-sizing: border-box; max-width: calc(100vw - 16px); margin: 0; padding: 8px;
  display: flex; flex-wrap: wrap; gap: 8px; border: 1px solid var(--line); border-radius: 12px;
  background: var(--surface); color: var(--ink); box-shadow: var(--shadow); font: var(--font); user-select: none;
}
section { min-width: 120px; }
h2 { margin: 0; padding: 4px 10px; color: var(--quiet); font-size: 12px; font-weight: 600; }
p { display: flex; justify-content: space-between; gap: 20px; margin: 0; padding: 5px 10px; border-radius: 6px; cursor: pointer; }
p.current { background: var(--hover); outline: 1px solid var(--ring); }
kbd { color: var(--quiet); font: inherit; font-size: 12px; }
`

interface DrawnMenu {
  label: string
  items: { label: string; keys?: string }[]
}

/**
 * Draws the menus side by side above the page. Runs there in the shell's own world and travels as text. It never
 * takes the focus: the field that "Pegar" is meant for keeps it.
 */
export function drawMenu(menus: DrawnMenu[], style: string): void {
  const world = globalThis as unknown as {
    reportToShell(text: string): void
    boxKeys?: ((event: KeyboardEvent) => void)[]
  }
  const host = document.createElement("div")
  const root = host.attachShadow({ mode: "closed" })
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(style)
  root.adoptedStyleSheets = [sheet]
  host.toggleAttribute("data-dark", document.documentElement.classList.contains("dark"))

  const add = (parent: Node, name: string, role: string, text = "") =>
    parent.appendChild(Object.assign(document.createElement(name), { role, textContent: text }))
  const bar = add(root, "nav", "menubar")
  bar.popover = "manual"

  // Nothing is marked at first: the Enter of a scanner or of a hurried hand must choose nothing.
  let current: [menu: number, item: number] | undefined
  const mark = (menu: number, item: number) => {
    root.querySelector(".current")?.classList.remove("current")
    current = [menu, item]
    rows[menu]?.[item]?.classList.add("current")
  }
  const ending = new AbortController()
  const close = () => {
    ending.abort()
    host.remove()
    world.boxKeys = world.boxKeys?.filter((handler) => handler !== onKey)
  }
  const choose = () => {
    close()
    if (current) world.reportToShell(JSON.stringify({ type: "menu", menu: current[0], item: current[1] }))
  }

  const rows = menus.map(({ label, items }, menu) => {
    const column = add(bar, "section", "menu")
    add(column, "h2", "presentation", label)
    return items.map(({ label, keys }, item) => {
      const row = add(column, "p", "menuitem", label)
      if (keys) add(row, "kbd", "presentation", keys)
      row.addEventListener("pointermove", () => mark(menu, item))
      row.addEventListener("click", () => {
        mark(menu, item)
        choose()
      })
      return row
    })
  })

  const steps: Record<string, [number, number]> = {
    ArrowLeft: [-1, 0],
    ArrowRight: [1, 0],
    ArrowUp: [0, -1],
    ArrowDown: [0, 1],
  }
  const onKey = (event: KeyboardEvent) => {
    if (event.key === "Alt") {
      event.preventDefault()
      if (event.type === "keyup") close()
      return
    }
    if (event.type !== "keydown") return
    const step = steps[event.key]
    // Any other key closes the menu, and a letter still reaches its field: Alt is easily brushed while typing.
    if (step || event.key === "Enter" || event.key === "Escape") event.preventDefault()
    if (!step) return event.key === "Enter" ? choose() : close()
    if (!current) return mark(0, 0)
    const around = (index: number, length: number) => (index + length) % length
    const menu = around(current[0] + step[0], rows.length)
    mark(menu, step[0] ? 0 : around(current[1] + step[1], rows[menu]!.length))
  }

  const { signal } = ending
  window.addEventListener("blur", close, { signal })
  window.addEventListener("pointerdown", (event) => event.target === host || close(), {
    signal,
    capture: true,
  })
  host.addEventListener("mousedown", (event) => event.preventDefault())
  // The page below must not take a click in the menu for one beside its own dialog.
  for (const type of ["pointerdown", "mousedown", "click"])
    host.addEventListener(type, (event) => event.stopPropagation())

  world.boxKeys = [...(world.boxKeys ?? []), onKey]
  document.documentElement.append(host)
  bar.showPopover()
}
