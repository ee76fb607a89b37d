/** A server of the local network that a search found. */
export interface DiscoveredServer {
  name: string
  host: string
  port: number
  url: string
}

export type ConnectionTestResult =
  | {
      success: true
      latencyMs: number
      serverInfo?: { hostname: string; ipv4: string | null; platform: string }
    }
  | { success: false; error: string }

/** Where the other tills reach this machine; `ip` and `url` are null without a network. */
export interface LanIpInfo {
  ip: string | null
  port: number
  url: string | null
}

export interface SystemInfo {
  ipv4: string
  hostname: string
  platform: string
  arch: string
}
