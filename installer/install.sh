#!/usr/bin/env bash
# Prepares this machine for Tendalix: packages, browser, screens and database. What stands already is left alone.
#   bash installer/install.sh                 everything, with a word on what it did
#   bash installer/install.sh --no-database   what `npm start` and `npm test` need; silent when nothing is missing
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() { printf '%s\n' "$*"; }
fail() {
  printf '%s\n' "$*" >&2
  exit 1
}

case "${1:-}" in
"" | --no-database) ;;
*) fail "Uso: bash installer/install.sh [--no-database]" ;;
esac

install_packages() {
  local installed=node_modules/.installed-package-lock.json
  cmp -s package-lock.json "$installed" && return
  command -v npm >/dev/null || fail "Instala Node.js (con npm) y vuelve a intentarlo."
  say "Instalando los paquetes de Tendalix…"
  npm ci --include=dev --loglevel=error
  cp package-lock.json "$installed"
}

has_browser() {
  local name
  for name in chromium chromium-browser google-chrome google-chrome-stable microsoft-edge microsoft-edge-stable; do
    command -v "$name" >/dev/null && return
  done
  for name in \
    "/Applications/Google Chrome.app" "/Applications/Chromium.app" "/Applications/Microsoft Edge.app" \
    "${PROGRAMFILES:-/-}/Google/Chrome/Application/chrome.exe" \
    "${PROGRAMFILES:-/-} (x86)/Microsoft/Edge/Application/msedge.exe"; do
    [ -e "$name" ] && return
  done
  return 1
}

may_install() { [ "$(id -u)" = 0 ] && command -v apt-get >/dev/null; }
apt_install() { apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -qq -y "$1" >/dev/null; }

# Debian packs Chromium's languages apart. Without them its calendar and its file dialogs speak English.
install_spanish() {
  local languages=/usr/lib/chromium/locales
  [ -d "$languages" ] && [ ! -e "$languages/es.pak" ] || return 0
  may_install && say "Instalando el español de Chromium…" && apt_install chromium-l10n && return
  say "Para ver los calendarios en español, instala el paquete chromium-l10n."
}

install_browser() {
  has_browser && return
  if may_install; then
    say "Instalando el navegador Chromium…"
    apt_install chromium && install_spanish && return
  fi
  fail "Instala Chromium, Google Chrome o Microsoft Edge y vuelve a intentarlo."
}

prepare_database() {
  say "Preparando la base de datos…"
  PATH="$PWD/node_modules/.bin:$PATH" node installer/prepare-database.ts
}

install_packages
install_browser
bash installer/build-screens.sh
[ "${1:-}" != --no-database ] || exit 0
# Not at every start: a till without the internet would wait for it each morning.
install_spanish
prepare_database
