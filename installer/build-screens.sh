#!/usr/bin/env bash
# Builds the screens into dist/renderer when anything that they are made of has changed since the last time.
#   bash installer/build-screens.sh [command]   which is run first when there is something to build
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# By content: an archive's files and a machine's clock may tell any time. The mark lies among the screens, so that it goes
# when another version builds its own.
mark=dist/renderer/.sources
sources=$({
  echo "${TENDALIX_CATALOG_URL:-}"
  find renderer common bridge resources package-lock.json vite.config.ts -type f -exec cksum {} + | LC_ALL=C sort
} | cksum)
[ "$(cat "$mark" 2>/dev/null)" != "$sources" ] || exit 0
"$@"
echo "Preparando las pantallas…"
# By this mark version 1.0.0 would take these screens for its own.
rm -f dist/.built
NODE_ENV=production PATH="$PWD/node_modules/.bin:$PATH" vite build --logLevel error || {
  echo "No se pudieron preparar las pantallas. Revisa que haya espacio en el disco, y vuelve a intentarlo." >&2
  exit 1
}
# A power cut must not keep the mark and lose the files.
sync
echo "$sources" >"$mark"
