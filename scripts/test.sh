#!/usr/bin/env bash
# Builds everything and runs all tests; with "asan" after it, under the address and undefined-behaviour sanitizers, with
# "tsan" under the thread sanitizer.
set -euo pipefail
cd "$(dirname "$0")/.."

preset=${1:-release}
scripts/install-packages.sh
cmake --preset "$preset"
cmake --build --preset "$preset"
ctest --preset "$preset"
