#!/usr/bin/env bash
# Waits until no Tendalix runs from this folder, whatever its data folder: it goes on reading the files that are here, and
# a window of the version that is open can't work with the next one's.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# `npm run dev` serves its own screens, and its developer knows.
is_open() {
  local program here
  here=$(pwd -P)
  for program in $(grep -ls main/main.ts /proc/[0-9]*/cmdline); do
    program=${program%/cmdline}
    [[ $(readlink "$program/exe") == "$here"/* ]] || continue
    grep -qs TENDALIX_DEVELOPMENT "$program/environ" || return 0
  done
  return 1
}

is_open || exit 0
echo "Hay una versión nueva de Tendalix. Cierra todas sus ventanas en este equipo: se abre en cuanto estén cerradas…"
while is_open; do sleep 1; done
