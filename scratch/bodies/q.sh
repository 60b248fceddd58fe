#!/bin/bash
# q.sh OUT MAIN [changed sources…]: links MAIN against /work/bodies (ROOT= another)
export ROOT=${ROOT:-/work/bodies}; out=$1; main=$2; shift 2; exec /work/desk/selfcut3/quick.sh $main $out "$@"
