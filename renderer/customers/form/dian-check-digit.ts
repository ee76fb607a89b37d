/** The first is for the rightmost digit. */
const WEIGHTS = [3, 7, 13, 17, 19, 23, 29, 37, 41, 43, 47, 53, 59, 67, 71]

/** The check digit of a NIT, over all the digits of the text; none for a text without any. */
export function calculateDianDv(nit: string | null | undefined): string | null {
  const digits = nit?.match(/\d/g)
  if (!digits) return null
  const rest =
    digits.reverse().reduce((total, digit, place) => total + Number(digit) * (WEIGHTS[place] ?? 0), 0) % 11
  return String(rest > 1 ? 11 - rest : rest)
}
