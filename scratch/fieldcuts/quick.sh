#!/bin/bash
# quick.sh LIB... -- PROGRAM...: builds only some libraries and links the benchmarks anew
cd /work/fieldcuts; export CMAKE_BUILD_PARALLEL_LEVEL=3; l=()
while [ $# -gt 0 ] && [ "$1" != -- ]; do l+=(lib$1.a); shift; done; shift
cmake --build --preset release --target "${l[@]}" 2>&1 | grep -E "error|FAILED|warning" -A5 | head -40
cd /tmp/b; . ./env.sh; ./link.sh /work/fieldcuts fc "$@"
