#!/usr/bin/env bash
# Builds the screens into dist/renderer when anything that they are made of has changed since the last time.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

built=dist/.built
[ -e "$built" ] && [ -z "$(find renderer common bridge resources package-lock.json vite.config.ts -cnewer "$built" -print -quit)" ] && exit
echo "Preparando las pantallas…"
mkdir -p dist
touch "$built.next"
NODE_ENV=production PATH="$PWD/node_modules/.bin:$PATH" vite build --logLevel error || {
  echo "No se pudieron preparar las pantallas. Revisa que haya espacio en el disco, y vuelve a intentarlo." >&2
  exit 1
}
# A power cut must not keep the mark and lose the files.
sync
mv "$built.next" "$built"
