#!/usr/bin/env bash
# The first morning, tried for real: in Debian's smallest system the installer prepares the machine, once for a plain
# user and once for root, and Tendalix opens its first windows and becomes a server. Takes some ten minutes, most of them
# for downloads, and 4 GB of disk; the bare system itself is kept for the next time in ~/.cache/tendalix.
#   sudo npm run check:bare
#   sudo npm run check:bare -- user      or "root": one of the two
# DEBIAN_MIRROR names another mirror than debootstrap's own.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

SUITE=trixie
CACHE="${XDG_CACHE_HOME:-$HOME/.cache}/tendalix"
BASE="$CACHE/bare-$SUITE"

say() { printf '\n— %s\n' "$*"; }
fail() {
  printf '%s\n' "$*" >&2
  exit 1
}

[ "$(uname)" = Linux ] || fail "This check needs Linux."
[ "$(id -u)" = 0 ] || fail "This check needs root, to make a system in a folder: sudo npm run check:bare"
for program in debootstrap unshare git; do
  command -v "$program" >/dev/null || fail "This check needs $program: apt-get install debootstrap util-linux git"
done

# Runs a function of this script in a folder as if that were the whole machine: its mounts and its processes end with it.
# A mere chroot would keep the browser from making its sandbox.
inside() {
  local folder=$1
  shift
  export -f "$1" say fail
  # shellcheck disable=SC2016 -- for the inner shell
  unshare --mount --pid --fork --kill-child bash -euo pipefail -c '
    mount --bind "$0" "$0"
    cd "$0"
    mount -t proc proc proc
    mount -t tmpfs -o mode=1777 tmpfs dev/shm
    mount -t devpts -o newinstance,ptmxmode=0666 devpts dev/pts
    mkdir -p .outside
    pivot_root . .outside
    umount --lazy /.outside
    cd /
    "$@"' "$folder" "$@"
}

# All that the README asks for.
install_node() {
  apt-get update && DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends nodejs npm
}

make_base() {
  local log="$BASE.log"
  rm -rf "$BASE.new"
  # In a namespace of its own, since it leaves mounts behind when it fails.
  unshare --mount debootstrap --variant=minbase --include=ca-certificates "$SUITE" "$BASE.new" ${DEBIAN_MIRROR:+"$DEBIAN_MIRROR"} \
    >"$log" 2>&1 || fail "No Debian system could be made; the reason is in $log. DEBIAN_MIRROR=<address> names another mirror."
  cp /etc/resolv.conf "$BASE.new/etc/"
  inside "$BASE.new" install_node >>"$log" 2>&1 || fail "Node.js could not be installed; the reason is in $log."
  mv "$BASE.new" "$BASE"
}

first_morning() {
  local user=$1 home=/root command started=$SECONDS
  if [ "$user" != root ]; then
    useradd --create-home "$user"
    home=/home/$user
  fi
  mv /tendalix "$home/"
  chown -R "$user:" "$home/tendalix"

  # Of the environment outside only the way to the network stays.
  as_user() {
    local name kept=()
    for name in http_proxy https_proxy no_proxy NODE_EXTRA_CA_CERTS; do
      [ -z "${!name:-}" ] || kept+=("$name=${!name}")
    done
    (cd "$home/tendalix" && runuser -u "$user" -- env -i "${kept[@]}" PATH="$PATH" HOME="$home" USER="$user" "$@")
  }

  if [ "$user" != root ]; then
    say "What the system lacks is said at once, with one command for all of it"
    if command=$(as_user bash installer/install.sh 2>&1); then fail "The installer missed nothing."; fi
    echo "$command"
    [ "$(wc -l <<<"$command")" = 1 ] || fail "That is more than one line."
    command=${command#*sudo }
    [[ $command == "apt-get install "* ]] || fail "It names no command."
    (apt-get update && DEBIAN_FRONTEND=noninteractive $command -y) >/dev/null
  fi
  say "The installer"
  as_user bash installer/install.sh
  say "The first windows"
  as_user npm run test:run -- tests/journeys/machines/first-start.test.ts -t "a new machine"
  say "Done for $user in $((SECONDS - started)) s"
}

mkdir -p "$CACHE"
if [ ! -e "$BASE" ]; then
  say "Making a bare $SUITE in $BASE"
  make_base
fi

machine=$(mktemp -d "$CACHE/machine-XXXXXX")
trap 'rm -rf "$machine"' EXIT
for user in ${1:-user root}; do
  say "A bare machine for $user"
  rm -rf "$machine"
  cp -a --reflink=auto "$BASE" "$machine"
  cp /etc/resolv.conf "$machine/etc/"
  # A network that looks into its traffic has a certificate of its own.
  [ -z "${NODE_EXTRA_CA_CERTS:-}" ] || install -D "$NODE_EXTRA_CA_CERTS" "$machine$NODE_EXTRA_CA_CERTS"
  mkdir "$machine/tendalix"
  git -c safe.directory='*' ls-files -z --cached --others --exclude-standard |
    tar c --null --files-from=- | tar x -C "$machine/tendalix"
  inside "$machine" first_morning "$user"
done
