/**
 * Words the time left until a moment, as a sentence or a short phrase. Both exported functions
 * answer for a moment already reached before they call this one, so it splits only positive spans:
 * 1530 minutes become 1 day, 1 hour and 30 minutes.
 */
function timeLeft(end: Date, now: Date) {
  const minutes = Math.floor((+end - +now) / 60_000)
  return { days: Math.floor(minutes / 1440), hours: Math.floor(minutes / 60) % 24, minutes: minutes % 60 }
}

export function formatRemaining(end: Date, now: Date): string {
  if (end <= now) return "Se cumple en este instante"
  const { days, hours, minutes } = timeLeft(end, now)
  // From one day up the minutes are dropped, and units at zero are left out below.
  const parts = days > 0 ? { d: days, h: hours } : { h: hours, m: minutes }
  const left = Object.entries(parts).flatMap(([unit, count]) => (count > 0 ? `${count} ${unit}` : []))
  if (left.length === 0) return "Menos de un minuto"
  // Singular only for a lone unit of one: "Falta 1 h", but "Faltan 1 h · 5 m".
  const isOne = left.length === 1 && left[0]?.startsWith("1 ")
  return `${isOne ? "Falta" : "Faltan"} ${left.join(" · ")}`
}

export function formatNextPeriod(end: Date, now: Date): string {
  if (end <= now) return "En este momento"
  const { days, hours, minutes } = timeLeft(end, now)
  if (days > 0) return `En ${days} d · ${hours} h`
  return hours > 0 ? `En ${hours} h` : `En ${minutes} m`
}
