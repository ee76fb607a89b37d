import { parseArgs } from "node:util"

/** The sizes with what the command line says instead: --tickets=3000. Options for other commands pass by. */
export function readSizeOptions<Sizes extends Record<string, number>>(defaults: Sizes): Sizes {
  const names = Object.keys(defaults)
  const options = Object.fromEntries(names.map((name) => [name, { type: "string" } as const]))
  const { values } = parseArgs({ options, strict: false })
  const sizes = names.map((name) => {
    const size = Number(values[name] ?? defaults[name])
    if (!Number.isInteger(size) || size < 0) throw new Error(`--${name} takes a whole number`)
    return [name, size]
  })
  return Object.fromEntries(sizes)
}
