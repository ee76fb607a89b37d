const DEFAULT_PORT = 3800

/** The REST server's settings, read anew each time: the settings files join the environment during start-up. */
export const SERVER_CONFIG = {
  get enabled(): boolean {
    return process.env.ENABLE_HTTP_SERVER?.trim().toLowerCase() !== "false"
  },
  get port(): number {
    const port = Number(process.env.HTTP_SERVER_PORT?.trim() || DEFAULT_PORT)
    return Number.isInteger(port) && port > 0 && port < 65536 ? port : DEFAULT_PORT
  },
}
