#!/usr/bin/env bash
# Builds the library and runs the examples, whose pictures and meshes land in out/.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/install-packages.sh
cmake --preset release >/dev/null
examples=(first_cut turned_part viewer)
cmake --build --preset release --target "${examples[@]}"
for example in "${examples[@]}"; do
    "build/release/$example"
done
