/*
 * Looks for a running container with a supported PostgreSQL that is reachable from this machine.
 * It asks the docker client for the daemon, the containers, the version of psql in each likely
 * one, and last the published port of the newest. A command that fails gives null, which ends the
 * search or passes over that container.
 */
import { askCommand, findNewest, parseMajorVersion } from "./psql-version.ts"

const docker = (...args: string[]) => askCommand("docker", args)

/** The server's version is known only while the daemon answers. */
const dockerAvailable = async () => (await docker("version", "--format", "{{.Server.Version}}")) !== null

async function listDockerContainers() {
  const lines = ((await docker("ps", "--format", "{{.Names}}|{{.Image}}")) ?? "").split("\n")
  return lines
    .filter((line) => line.trim())
    .map((line) => {
      const [name = "", image = ""] = line.trim().split("|")
      return { name, image }
    })
}

const dockerContainerPsqlVersion = async (container: string) =>
  parseMajorVersion(await docker("exec", container, "psql", "--version"))

async function dockerHostPort(container: string): Promise<string | null> {
  const address = (await docker("port", container, "5432/tcp"))?.split("\n")[0]?.trim()
  return address?.split(":").at(-1) || null
}

export async function findDockerPostgres() {
  if (!(await dockerAvailable())) return null
  const containers = (await listDockerContainers()).filter(({ image }) =>
    /postgres|postgis|timescale/i.test(image),
  )
  const best = await findNewest(
    containers.map(({ name }) => name),
    dockerContainerPsqlVersion,
  )
  const hostPort = best && (await dockerHostPort(best.name))
  return best && hostPort ? { container: best.name, versionMajor: best.versionMajor, hostPort } : null
}
