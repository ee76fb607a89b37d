import { networkInterfaces } from "node:os"

/** Bridges of containers, virtual machines and tunnels: tills on the local network cannot reach them. */
const VIRTUAL_INTERFACE =
  /^(docker|br-|veth|virbr|vmnet|vboxnet|tun|tap|utun|wg|zt|tailscale)|vEthernet|VirtualBox|VMware|Hyper-V/i

const listIpv4s = () =>
  Object.entries(networkInterfaces()).flatMap(([name, addresses = []]) =>
    addresses
      .filter(({ family, internal }) => family === "IPv4" && !internal)
      .map(({ address }) => ({ name, address })),
  )

/** All IPv4 addresses of this machine that others may see it under. */
export const getAllLanIpv4s = (): string[] => listIpv4s().map(({ address }) => address)

/** The address under which tills reach this machine, or null without a network. */
export function getLanIp(): string | null {
  const reachable = listIpv4s().filter(({ address }) => !address.startsWith("169.254."))
  const physical = reachable.find(({ name }) => !VIRTUAL_INTERFACE.test(name))
  return (physical ?? reachable[0])?.address ?? null
}
