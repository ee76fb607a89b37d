import { execFileSync, spawn, spawnSync } from "node:child_process"
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs"
import { tmpdir } from "node:os"
import { delimiter, join } from "node:path"
import { text } from "node:stream/consumers"
import { expect, test } from "vitest"
import { writeProgram } from "../tests/support/stand-ins/programs.ts"

const REAL = ["bash", "cmp", "cp", "dirname", "flock", "mkdir", "sleep"]

/** A fresh copy of Tendalix on a system whose other programs are these. */
function useSystem(programs: Record<string, string | null>) {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-system-"))
  const bin = join(folder, "bin")
  mkdirSync(join(folder, "tendalix/installer"), { recursive: true })
  for (const name of ["install.sh", "system.sh"])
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
    const place = process.env.PATH!.split(delimiter).find((path) => existsSync(join(path, name)))
    if (place) symlinkSync(join(place, name), join(bin, name))
  }
  return {
    wrote: (name: string) =>
      existsSync(join(folder, name)) ? readFileSync(join(folder, name), "utf8").trim().split("\n") : [],
    write: (name: string) => writeFileSync(join(folder, name), ""),
    async install() {
      const child = spawn("bash", ["installer/install.sh", "--no-database"], {
        cwd: join(folder, "tendalix"),
        env: { PATH: bin },
        stdio: ["ignore", "pipe", "pipe"],
      })
      const [said, complained] = await Promise.all([text(child.stdout), text(child.stderr)])
      return { said, complained }
    },
  }
}

/** What the screens are built of, beside a builder of our own. */
function copyScreens(vite: string): string {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-screens-"))
  for (const name of ["installer", "renderer", "common", "bridge", "resources"]) mkdirSync(join(folder, name))
  for (const name of ["package-lock.json", "vite.config.ts"]) writeFileSync(join(folder, name), "")
  cpSync(join(import.meta.dirname, "build-screens.sh"), join(folder, "installer/build-screens.sh"))
  writeProgram(join(folder, "node_modules/.bin/vite"), vite)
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
  writeProgram(join(folder, "bin/sync"), "[ -e dist/.built ] || echo 'before the mark' >> synced")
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

  writeFileSync(source, "next year's")
  // As an archive has it: the time of the commit, which can lie before the shop's last build.
  utimesSync(source, new Date(0), new Date(0))
  expect([build(), build()]).toEqual([2, 2])
})
