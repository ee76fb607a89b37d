/** "Arroz, Café y 3 más": a dialog has room for so many names, and nobody reads more. */
export function listNames(names: readonly string[], most = 10): string {
  const others = names.length - most
  return names.slice(0, most).join(", ") + (others > 0 ? ` y ${others} más` : "")
}
