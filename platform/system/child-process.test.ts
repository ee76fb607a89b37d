/*
 * Checks how runCommand feeds, limits and judges a program, with short scripts for the running
 * Node binary as the commands. Success is judged by the output, failure by the message and fields
 * of the rejected error. The time limit test also follows a grandchild process, which it looks up
 * with ps.
 */
import { spawnSync } from "node:child_process"
import { existsSync, mkdtempSync, readFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { expect, onTestFinished, test, vi } from "vitest"
import { runCommand } from "./child-process.ts"

const node = (script: string, ...args: string[]) => [process.execPath, ["-e", script, ...args]] as const

test("arguments reach the program as they stand, with its input and additions to the environment", async () => {
  // With -e, argv holds no script path, so the arguments begin at index 1. PATH shows that env
  // adds to the environment and does not replace it.
  const script = `process.stdin.on("data", (d) => console.log(JSON.stringify([process.argv.slice(1), String(d), process.env.EXTRA, !!process.env.PATH])))`
  const { stdout } = await runCommand(...node(script, "$(id)", "a b", "'; ls"), {
    input: "ñandú",
    env: { EXTRA: "1" },
  })
  expect(JSON.parse(stdout)).toEqual([["$(id)", "a b", "'; ls"], "ñandú", "1", true])
})

// Error output wins as the message. Without any, the exit code or the signal is named, and a
// signal leaves exitCode null.
test.each([
  [`console.error("FATAL: no"); process.exit(3)`, { message: "FATAL: no", exitCode: 3 }],
  [`console.log("out"); process.exit(1)`, { message: expect.stringContaining("código 1"), exitCode: 1 }],
  [`process.kill(process.pid, "SIGTERM")`, { message: expect.stringContaining("SIGTERM"), exitCode: null }],
])("a failure carries the program's own words: %s", async (script, error) => {
  await expect(runCommand(...node(script))).rejects.toMatchObject(error)
})

test("a program that is not installed says so", async () => {
  await expect(runCommand("no-such-program", [])).rejects.toMatchObject({ missing: true })
})

test("the time limit ends a program that ignores signals, with what it started", async () => {
  const note = join(mkdtempSync(join(tmpdir(), "tendalix-processes-")), "started")
  const script = `process.on("SIGTERM", () => {});
    const child = require("node:child_process").spawn(process.execPath, ["-e", "setInterval(() => {}, 1000)"], { stdio: "inherit" });
    require("node:fs").writeFileSync(process.argv[1], String(child.pid)); setInterval(() => {}, 1000)`
  // The fakes must be in place before runCommand sets its timer. The child processes still run in
  // real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  onTestFinished(() => void vi.useRealTimers())
  const failing = expect(runCommand(...node(script, note))).rejects.toThrow("no respondió en 30 s")
  // A file that is absent or still empty counts as 0, so the poll waits for a written pid.
  const started = () => (existsSync(note) ? Number(readFileSync(note, "utf8")) : 0)
  await expect.poll(started).toBeGreaterThan(0)
  expect(isAlive(started())).toBe(true)
  vi.advanceTimersByTime(30_000)
  await failing
  // The grandchild dies because the kill goes to the whole process group, not to the child alone.
  await expect.poll(() => isAlive(started())).toBe(false)
})

test("more output than allowed is a failure, not a cut text", async () => {
  // The script would run on for ever, so the rejection has to come from 5000 bytes passing the
  // limit of 1000.
  const script = `process.stdout.write("x".repeat(5000)); setInterval(() => {}, 1000)`
  await expect(runCommand(...node(script), { maxOutputBytes: 1000 })).rejects.toThrow("demasiada salida")
})

/** Whether it still runs; one that ended may stand in the table until its parent looks. */
function isAlive(pid: number): boolean {
  const { stdout } = spawnSync("ps", ["-o", "stat=", "-p", String(pid)], { encoding: "utf8" })
  return stdout.trim() !== "" && !stdout.startsWith("Z")
}
