import { mkdirSync, writeFileSync } from "node:fs"
import { dirname } from "node:path"

/** A shell script that stands in for a program of the machine; answers its path. */
export function writeProgram(path: string, script: string): string {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, `#!/bin/sh\n${script}\n`, { mode: 0o755 })
  return path
}
