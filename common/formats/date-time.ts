const twoDigits = (value: number) => String(value).padStart(2, "0")

/** "05-03-2025 14:30 PM": day and hour of this machine, for lists and documents. */
export const format = (date: Date | string | number): string => {
  const moment = new Date(date)
  const day = [moment.getDate(), moment.getMonth() + 1, moment.getFullYear()].map(twoDigits).join("-")
  const hours = moment.getHours()
  return `${day} ${twoDigits(hours)}:${twoDigits(moment.getMinutes())} ${hours < 12 ? "AM" : "PM"}`
}
