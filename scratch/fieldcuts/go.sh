#!/bin/bash
# go.sh TARGET...: builds the libraries that benchmarks link, and the named benchmarks into /tmp/b/fc
cd /work/fieldcuts; export CMAKE_BUILD_PARALLEL_LEVEL=3
cmake --build --preset release --target engine_tests nails_tests libapi.a libdiagnostics.a liboffsetter.a 2>&1 | grep -E "error|FAILED|warning" -A5 | head -40
mkdir -p /tmp/b/fc; cd /tmp/b; . ./env.sh; ./link.sh /work/fieldcuts fc "$@"
