import { DEFAULT_PORT } from "../../../common/machine/server-address.ts"

const isOn = (setting: string | undefined) => setting?.trim().toLowerCase() !== "false"

/** The REST server's settings, read anew each time: the settings files join the environment during start-up. */
export const SERVER_CONFIG = {
  get enabled(): boolean {
    return isOn(process.env.ENABLE_HTTP_SERVER)
  },
  /** Off, this machine neither announces itself on the local network nor searches it. */
  get discovery(): boolean {
    return isOn(process.env.ENABLE_LAN_DISCOVERY)
  },
  get port(): number {
    const port = Number(process.env.HTTP_SERVER_PORT?.trim() || DEFAULT_PORT)
    return Number.isInteger(port) && port > 0 && port < 65536 ? port : DEFAULT_PORT
  },
}
