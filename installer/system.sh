# What Tendalix needs of the system itself. Sourced by the installer, and by the check of what our programs load.

# Libraries that Debian's smallest system lacks, each with the package that brings it.
LIBRARIES="libatomic.so.1=libatomic1"

has_library() {
  local known
  known=$(PATH="$PATH:/sbin:/usr/sbin" ldconfig -p 2>/dev/null) || return 0
  [[ $known == *"$1 "* ]]
}

has_browser() {
  local name
  [ -z "${TENDALIX_BROWSER:-}" ] || return 0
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

# Debian's names of what is missing. It packs Chromium's languages apart: without them its calendar and its file
# dialogs speak English.
missing_packages() {
  local library
  for library in $LIBRARIES; do
    has_library "${library%=*}" || echo "${library#*=}"
  done
  has_browser || printf '%s\n' chromium chromium-l10n
}
