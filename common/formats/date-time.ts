export const twoDigits = (value: number) => String(value).padStart(2, "0")

function write(date: Date | string | number, hourOf: (hours: number) => number): string {
  const moment = new Date(date)
  const day = [moment.getDate(), moment.getMonth() + 1, moment.getFullYear()].map(twoDigits).join("-")
  const hours = moment.getHours()
  return `${day} ${twoDigits(hourOf(hours))}:${twoDigits(moment.getMinutes())} ${hours < 12 ? "AM" : "PM"}`
}

/** "05-03-2025 14:30 PM": day and hour of this machine, for lists and documents. */
export const format = (date: Date | string | number): string => write(date, (hours) => hours)

/** "05-03-2025 02:30 PM" */
export const formatWithTwelveHours = (date: Date | string | number): string =>
  write(date, (hours) => hours % 12 || 12)
