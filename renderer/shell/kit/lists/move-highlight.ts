/** Where a key takes the highlight among `count` products; −1 is nowhere. Other keys give nothing. */
export function moveHighlight(key: string, from: number, count: number, isGrid = false): number | undefined {
  if (key === "ArrowDown") return (from + 1) % count
  if (key === "ArrowUp") return from <= 0 ? count - 1 : from - 1
  if (key === "ArrowRight" && isGrid) return Math.min(from + 1, count - 1)
  if (key === "ArrowLeft" && isGrid) return from > 0 ? from - 1 : from
  if (key === "Escape") return -1
}
