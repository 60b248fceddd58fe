#!/usr/bin/env bash
# Installs the library into a temporary folder, and builds and runs a small host that finds it there.
set -euo pipefail
build=$1 compiler=$2
host=$(dirname "$0")/host
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

cmake --install "$build" --prefix "$work/prefix" > "$work/install.log"
cmake -S "$host" -B "$work/build" -G Ninja -DCMAKE_CXX_COMPILER="$compiler" -DCMAKE_PREFIX_PATH="$work/prefix"
cmake --build "$work/build"
"$work/build/host"
