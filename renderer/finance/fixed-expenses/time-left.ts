function timeLeft(end: Date, now: Date) {
  const minutes = Math.floor((+end - +now) / 60_000)
  return { days: Math.floor(minutes / 1440), hours: Math.floor(minutes / 60) % 24, minutes: minutes % 60 }
}

export function formatRemaining(end: Date, now: Date): string {
  if (end <= now) return "Se cumple en este instante"
  const { days, hours, minutes } = timeLeft(end, now)
  if (days > 0) return hours > 0 ? `Faltan ${days} d · ${hours} h` : `Faltan ${days} d`
  if (hours > 0) return minutes > 0 ? `Faltan ${hours} h · ${minutes} m` : `Faltan ${hours} h`
  return minutes > 0 ? `Faltan ${minutes} m` : "Menos de un minuto"
}

export function formatNextPeriod(end: Date, now: Date): string {
  if (end <= now) return "En este momento"
  const { days, hours, minutes } = timeLeft(end, now)
  if (days > 0) return `En ${days} d · ${hours} h`
  return hours > 0 ? `En ${hours} h` : `En ${minutes} m`
}
