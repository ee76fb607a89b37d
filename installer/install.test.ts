import { type ChildProcess, execFileSync, spawn, spawnSync } from "node:child_process"
import { once } from "node:events"
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs"
import { tmpdir } from "node:os"
import { delimiter, dirname, join } from "node:path"
import { text } from "node:stream/consumers"
import { expect, test } from "vitest"
import { writeProgram } from "../tests/support/stand-ins/programs.ts"

const REAL = ["bash", "cmp", "cp", "dirname", "flock", "grep", "mkdir", "readlink", "sleep", "tail"]
const findReal = (name: string) =>
  process.env
    .PATH!.split(delimiter)
    .map((path) => join(path, name))
    .find((path) => existsSync(path))

/** A fresh copy of Tendalix on a system whose other programs are these. */
function useSystem(programs: Record<string, string | null>) {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-system-"))
  const bin = join(folder, "bin")
  mkdirSync(join(folder, "tendalix/installer"), { recursive: true })
  for (const name of ["install.sh", "system.sh", "until-closed.sh"])
    cpSync(join(import.meta.dirname, name), join(folder, "tendalix/installer", name))
  writeFileSync(join(folder, "tendalix/installer/build-screens.sh"), "")
  writeFileSync(join(folder, "tendalix/package-lock.json"), "{}")
  const all = {
    uname: "echo Linux",
    id: "echo 1000",
    node: "echo 20",
    ldconfig: "echo '	libatomic.so.1 (libc6,x86-64) => /lib/libatomic.so.1'",
    chromium: "",
    "apt-get": `echo "$*" >> '${folder}/apt'`,
    sync: `[ -e node_modules/.installed-package-lock.json ] || echo "before the mark" >> '${folder}/sync'`,
    npm: `echo begins >> '${folder}/npm'; sleep 0.3; mkdir -p node_modules; echo ends >> '${folder}/npm'`,
    ...programs,
  }
  for (const [name, script] of Object.entries(all)) if (script !== null) writeProgram(join(bin, name), script)
  for (const name of REAL) {
    const place = findReal(name)
    if (place) symlinkSync(place, join(bin, name))
  }
  const start = () =>
    spawn("bash", ["installer/install.sh", "--no-database"], {
      cwd: join(folder, "tendalix"),
      env: { PATH: bin },
      stdio: ["ignore", "pipe", "pipe"],
    })
  return {
    folder: join(folder, "tendalix"),
    wrote: (name: string) =>
      existsSync(join(folder, name)) ? readFileSync(join(folder, name), "utf8").trim().split("\n") : [],
    write: (name: string) => writeFileSync(join(folder, name), ""),
    start,
    async install() {
      const child = start()
      const [said, complained] = await Promise.all([text(child.stdout), text(child.stderr)])
      return { said, complained }
    },
  }
}

/** A program of that folder which looks like an open Tendalix. It ends with its input. */
function openTendalix(folder: string) {
  const node = join(folder, "node_modules/node/bin/node")
  mkdirSync(dirname(node), { recursive: true })
  cpSync(findReal("bash")!, node, { dereference: true })
  return spawn(node, ["-c", "read", "main/main.ts"], { stdio: ["pipe", "ignore", "ignore"] })
}

/** What the screens are built of, beside a builder of our own. */
function copyScreens(vite: string): string {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-screens-"))
  for (const name of ["installer", "renderer", "common", "bridge", "resources"]) mkdirSync(join(folder, name))
  for (const name of ["package-lock.json", "vite.config.ts"]) writeFileSync(join(folder, name), "")
  for (const name of ["build-screens.sh", "until-closed.sh"])
    cpSync(join(import.meta.dirname, name), join(folder, "installer", name))
  writeProgram(
    join(folder, "node_modules/.bin/vite"),
    `rm -rf dist/renderer; mkdir -p dist/renderer; ${vite}`,
  )
  return folder
}

test.each([
  [
    "a plain user gets one command for all that the system lacks",
    { ldconfig: "", chromium: null },
    "Faltan programas del sistema. Ejecuta: sudo apt-get install libatomic1 chromium chromium-l10n\n",
  ],
  [
    "and for one library alone",
    { ldconfig: "" },
    "Faltan programas del sistema. Ejecuta: sudo apt-get install libatomic1\n",
  ],
  [
    "an old Node.js is told so",
    { node: "echo 18" },
    "Tendalix necesita Node.js 20 o posterior, y aquí está el 18. Actualízalo y vuelve a intentarlo.\n",
  ],
])("%s, before anything is downloaded", async (_, programs, complained) => {
  const system = useSystem(programs)
  expect(await system.install()).toEqual({ said: "", complained })
  expect(system.wrote("npm")).toEqual([])
})

test("root gets what the system lacks installed", async () => {
  const system = useSystem({ id: "echo 0", ldconfig: "" })
  expect((await system.install()).complained).toBe("")
  expect(system.wrote("apt")).toEqual(["update -qq", "install -qq -y libatomic1"])
  expect(system.wrote("npm")).toEqual(["begins", "ends"])
})

test("two starts at once install the packages once", async () => {
  const system = useSystem({})
  const both = await Promise.all([system.install(), system.install()])
  expect(both.map(({ complained }) => complained)).toEqual(["", ""])
  expect(system.wrote("npm")).toEqual(["begins", "ends"])
})

test("without the internet the packages wait for the next start, and the owner reads why", async () => {
  const system = useSystem({
    npm: "[ -e ../online ] || { echo ENOTFOUND >&2; exit 1; }; mkdir -p node_modules",
  })
  const reason =
    "No se pudieron instalar los paquetes. Revisa que haya internet y espacio en el disco, y vuelve a intentarlo."
  expect((await system.install()).complained).toBe(`ENOTFOUND\n${reason}\n`)
  system.write("online")
  expect((await system.install()).complained).toBe("")
})

test("a power cut finds no mark of packages that are not on the disk yet", async () => {
  const system = useSystem({})
  await system.install()
  expect(system.wrote("sync")).toEqual(["before the mark"])
})

test("nor one of such screens, and a build that fails tells the owner what to do", () => {
  const folder = copyScreens("exit $(cat code)")
  const build = () =>
    spawnSync("bash", [join(folder, "installer/build-screens.sh")], {
      cwd: folder,
      encoding: "utf8",
      env: { ...process.env, PATH: `${folder}/bin:${process.env.PATH}` },
    })
  writeProgram(join(folder, "bin/sync"), "[ -e dist/renderer/.sources ] || echo 'before the mark' >> synced")
  writeFileSync(join(folder, "code"), "1")
  const { status, stderr } = build()
  expect([status, stderr]).toEqual([
    1,
    "No se pudieron preparar las pantallas. Revisa que haya espacio en el disco, y vuelve a intentarlo.\n",
  ])
  writeFileSync(join(folder, "code"), "0")
  expect(build().status).toBe(0)
  expect(readFileSync(join(folder, "synced"), "utf8")).toBe("before the mark\n")
})

test("the screens are built anew from whatever was unpacked, however old its files say they are", () => {
  const folder = copyScreens("printf x >> builds")
  const source = join(folder, "renderer/start.tsx")
  const build = () => {
    execFileSync("bash", [join(folder, "installer/build-screens.sh")])
    return readFileSync(join(folder, "builds"), "utf8").length
  }
  writeFileSync(source, "today's")
  expect([build(), build()]).toEqual([1, 1])

  // The clock was ahead then.
  const nextYear = new Date(Date.now() + 365 * 86_400_000)
  for (const path of readdirSync(join(folder, "dist"), { recursive: true, encoding: "utf8" }))
    utimesSync(join(folder, "dist", path), nextYear, nextYear)
  writeFileSync(source, "next year's")
  // As an archive has it: the time of the commit, which can lie before the shop's last build.
  utimesSync(source, new Date(0), new Date(0))
  expect([build(), build()]).toEqual([2, 2])
})

/** How version 1.0.0 found out whether its screens were there. */
const OLDER_BUILD = `
  built=dist/.built
  [ -e "$built" ] && [ -z "$(find renderer -newer "$built" -print -quit)" ] && exit
  mkdir -p dist
  touch "$built.next"
  node_modules/.bin/vite
  mv "$built.next" "$built"`

test("the version before finds its own screens again, and so does this one after it", () => {
  const folder = copyScreens("cat renderer/start.tsx > dist/renderer/start.js")
  const unpackAndStart = (version: string, isOlder: boolean) => {
    const source = join(folder, "renderer/start.tsx")
    writeFileSync(source, version)
    for (const path of [source, dirname(source)]) utimesSync(path, new Date(0), new Date(0))
    execFileSync("bash", isOlder ? ["-c", OLDER_BUILD] : ["installer/build-screens.sh"], { cwd: folder })
    return readFileSync(join(folder, "dist/renderer/start.js"), "utf8")
  }
  for (const version of ["1.0.0", "1.1.0", "1.0.0", "1.1.0"])
    expect(unpackAndStart(version, version === "1.0.0")).toBe(version)
})

/** Begins the update while Tendalix is open. Nothing may be touched before that is closed. */
async function updateWhileOpen(folder: string, begin: () => ChildProcess, isTouched: () => boolean) {
  const open = openTendalix(folder)
  const update = begin()
  const [said] = await once(update.stdout!, "data")
  expect(String(said)).toBe(
    "Hay una versión nueva de Tendalix. Cierra todas sus ventanas en este equipo: se abre en cuanto estén cerradas…\n",
  )
  expect(isTouched()).toBe(false)
  open.stdin.end()
  expect(await once(update, "exit")).toEqual([0, null])
  expect(isTouched()).toBe(true)
}

test("packages wait until Tendalix is closed, and a release with those of the last one needs no internet", async () => {
  const system = useSystem({})
  const lockFile = JSON.parse(readFileSync(join(import.meta.dirname, "../package-lock.json"), "utf8"))
  const release = (version: string, dependencies: object) => {
    Object.assign(lockFile, { version }).packages[""] = { ...lockFile.packages[""], version, dependencies }
    writeFileSync(join(system.folder, "package-lock.json"), JSON.stringify(lockFile, null, 2))
  }
  release("1.8.0", { react: "19.3.1" })
  await system.install()
  release("1.9.0", { react: "20.0.0" })
  await updateWhileOpen(system.folder, system.start, () => system.wrote("npm").length > 2)
  release("1.10.0", { react: "20.0.0" })
  await system.install()
  expect(system.wrote("npm")).toEqual(["begins", "ends", "begins", "ends"])
})

test("screens wait for that too", async () => {
  const folder = copyScreens("echo >> builds")
  const build = () =>
    spawn("bash", ["installer/build-screens.sh", "bash", "installer/until-closed.sh"], { cwd: folder })
  await updateWhileOpen(folder, build, () => existsSync(join(folder, "builds")))
})
