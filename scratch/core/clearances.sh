#!/usr/bin/env bash
# clearances.sh FOLDER_WITH_LIBRARY OUT: builds clearances.cpp against it (headers of /work/core)
g++-12 -std=c++20 -O1 -w -ffp-contract=off -I/work/shared/faults/collision -I/work/core "$(dirname "$0")/clearances.cpp" -L"$1" -lqdVerifier -Wl,-rpath,"$1" -lEGL -lGL -lGLU -o "$2"
