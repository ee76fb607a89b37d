#!/usr/bin/env bash
# Prepares this machine for Tendalix: system, packages, screens and database. What stands already is left alone.
#   bash installer/install.sh                 everything, with a word on what it did
#   bash installer/install.sh --no-database   what `npm start` and `npm test` need; silent when nothing is missing
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
source installer/system.sh

say() { printf '%s\n' "$*"; }
fail() {
  printf '%s\n' "$*" >&2
  exit 1
}

case "${1:-}" in
"" | --no-database) ;;
*) fail "Uso: bash installer/install.sh [--no-database]" ;;
esac

# Two starts at once take turns. Not every disk knows locks, and none is worth a shop that stays closed.
take_turn() {
  command -v flock >/dev/null || return 0
  exec 9<installer
  flock --nonblock 9 2>/dev/null || [ $? != 1 ] || {
    say "Otro inicio está preparando Tendalix. Este sigue en cuanto termine…"
    flock 9
  }
}

INSTALLED=node_modules/.installed-package-lock.json
# Each release has another number, which stands in the first ten lines, and mostly the same packages.
packages_in() { tail -n +11 "$1"; }
lacks_packages() { [ ! -e "$INSTALLED" ] || ! cmp -s <(packages_in package-lock.json) <(packages_in "$INSTALLED"); }

# The machine's own Node.js only runs npm: Tendalix brings another for itself.
require_node() {
  local version
  command -v npm >/dev/null || fail "Instala Node.js 20 o posterior, con npm, y vuelve a intentarlo."
  version=$(node -p 'parseInt(process.versions.node)' 2>/dev/null) || return 0
  [ "$version" -ge 20 ] || fail "Tendalix necesita Node.js 20 o posterior, y aquí está el $version. Actualízalo y vuelve a intentarlo."
}

install_packages() {
  bash installer/until-closed.sh
  say "Instalando los paquetes de Tendalix…"
  npm ci --include=dev --loglevel=error ||
    fail "No se pudieron instalar los paquetes. Revisa que haya internet y espacio en el disco, y vuelve a intentarlo."
  # A power cut must not keep the mark and lose the files.
  sync
  cp package-lock.json "$INSTALLED"
}

has_apt() { command -v apt-get >/dev/null; }
is_root() { [ "$(id -u)" = 0 ]; }
# A service that is started here would keep our turn for ever: it doesn't get the lock.
apt_install() { apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -qq -y "$@"; } >/dev/null 9<&-

prepare_system() {
  local missing
  missing=$(missing_packages)
  missing=${missing//$'\n'/ }
  [ -n "$missing" ] || return 0
  if ! has_apt; then
    has_browser || fail "Instala Chromium, Google Chrome o Microsoft Edge y vuelve a intentarlo."
    fail "Faltan programas del sistema. Instala lo que en Debian se llama $missing y vuelve a intentarlo."
  fi
  is_root || fail "Faltan programas del sistema. Ejecuta: sudo apt-get install $missing"
  say "Instalando programas del sistema: $missing…"
  # shellcheck disable=SC2086 -- one word for each package
  apt_install $missing || fail "No se pudieron instalar. Ejecuta: apt-get install $missing"
}

# A browser that was here before us may lack its Spanish.
install_spanish() {
  local languages=/usr/lib/chromium/locales
  [ -d "$languages" ] && [ ! -e "$languages/es.pak" ] || return 0
  is_root && has_apt && say "Instalando el español de Chromium…" && apt_install chromium-l10n && return
  say "Para ver los calendarios en español, instala el paquete chromium-l10n."
}

prepare_database() {
  say "Preparando la base de datos…"
  PATH="$PWD/node_modules/.bin:$PATH" node installer/prepare-database.ts
} 9<&-

take_turn
! lacks_packages || require_node
prepare_system
! lacks_packages || install_packages
bash installer/build-screens.sh bash installer/until-closed.sh
[ "${1:-}" != --no-database ] || exit 0
# Not at every start: a till without the internet would wait for it each morning.
install_spanish
prepare_database
