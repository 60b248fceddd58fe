#!/usr/bin/env bash
# Checks the format, builds everything and runs all tests; with "asan" after it, under the address and undefined-behaviour
# sanitizers, with "tsan" under the thread sanitizer, where they take ten to twenty times as long.
set -euo pipefail
cd "$(dirname "$0")/.."

preset=${1:-release}
scripts/install-packages.sh
find . -path ./build -prune -o \( -name '*.cpp' -o -name '*.h' \) -print0 | xargs -0 -P 8 -n 50 clang-format --dry-run --Werror
cmake --preset "$preset"
cmake --build --preset "$preset"
ctest --preset "$preset"
