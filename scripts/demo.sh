#!/usr/bin/env bash
# Builds the library and mills a button, whose picture and mesh land in out/.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/install-packages.sh
cmake --preset release >/dev/null
cmake --build --preset release --target first_cut
exec build/release/first_cut
