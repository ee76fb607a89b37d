#!/usr/bin/env bash
# Holds what our packages' programs load against what a machine has: Debian's smallest system brings a part, the
# installer looks for the rest. A package that wants more shows here, and not on a shop's first morning.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
source installer/system.sh

IN_EVERY_SYSTEM="ld-linux-x86-64.so.2 ld-linux-aarch64.so.1 libc.so.6 libdl.so.2 libgcc_s.so.1 libm.so.6
  libpthread.so.0 libresolv.so.2 librt.so.1 libstdc++.so.6 libz.so.1"

# PostgreSQL's own tests, and languages that no database of ours speaks, are never started.
programs() {
  find node_modules -type f \( -perm -u+x -o -name '*.node' -o -name '*.so' -o -name '*.so.*' \) \
    -not -path '*/pgxs/*' -not -name '*plperl*' -not -name '*plpython*' -not -name '*pltcl*' -print0 |
    xargs -0 grep -lZ --max-count=1 "^$(printf '\177')ELF"
}

# One line for each library that comes from outside our packages, or from nowhere.
loaded_from_system() {
  programs | xargs -0 ldd 2>/dev/null |
    awk -v here="$PWD/" '/^[^\t]/ { program = $1 } $2 == "=>" && index($3, here) != 1 { print $1, program }' |
    sort -u -k1,1
}

unknown=$(loaded_from_system | grep -vwF "$(tr -s ' ' '\n' <<<"$IN_EVERY_SYSTEM"; for one in $LIBRARIES; do echo "${one%=*}"; done)" || true)
[ -z "$unknown" ] && exit
echo "The installer (installer/system.sh) doesn't look for these libraries:"
echo "$unknown"
exit 1
