/** A setting that is on or off. */
export interface SwitchSetting {
  enabled: boolean
}

export interface PosMarginsConfig {
  enabled: boolean
  /** Ascending percentages; the first is the minimum that a sale must reach. */
  margins: number[]
}
