/** Up to two letters that stand for a name where there is no picture. */
export const initialsOf = (name: string, fallback = "N") =>
  name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => word.charAt(0).toUpperCase())
    .join("") || fallback
