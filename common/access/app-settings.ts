/** A setting that is on or off. */
export interface SwitchSetting {
  enabled: boolean
}

export interface PosMarginsConfig {
  enabled: boolean
  /** Ascending percentages; the first is the minimum that a sale must reach. */
  margins: number[]
}

/** Bounds of the margins, in percent. */
export const MOST_MARGINS = 3
export const LOWEST_MARGIN = 0.01
export const HIGHEST_MARGIN = 99.99

/** The numbers that orders are called by; only the cloud service gives them. */
export interface TurnSettings {
  enabled: boolean
  /** After this one the count starts again at 1. */
  max: number
  /** The last one given; 0 before the first. */
  counter: number
}

/** The e-mails that the cloud service sends by itself. */
export interface EmailAlertSettings {
  recipientEmail?: string | null
  alerts: { type: string; enabled: boolean }[]
}
