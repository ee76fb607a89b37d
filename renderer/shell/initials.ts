/** Up to two letters that stand for a name where there is no picture. */
export const initialsOf = (name: string, fallback = "N") =>
  name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    // By whole characters: half an emoji is none.
    .map(([first = ""]) => first.toUpperCase())
    .join("") || fallback
