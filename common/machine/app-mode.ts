export const APP_MODES = ["server", "client", "cloud"] as const

/** Where the business data of an installation come from: this machine, a server in the shop, the cloud service. */
export type AppMode = (typeof APP_MODES)[number]

/** "white" is the light mode. */
export type ColorMode = "white" | "dark"

/** "unreachable": the internet answers and the cloud service does not. */
export type CloudStatus = "connected" | "unreachable" | "offline"

/** The state of the current mode, as the footer of the dashboard shows it. */
export type RuntimeModeInfo =
  | { mode: null }
  | { mode: "server"; connectedClients: number }
  | { mode: "client"; serverUrl: string | null; serverHostname: string | null; connected: boolean }
  | { mode: "cloud"; apiUrl: string; status: CloudStatus }
