#!/bin/bash
# q.sh MAIN.cpp OUT [SOURCES]: links a trial program against /work/bodies4
ROOT=${ROOT:-/work/bodies4} /work/desk/selfcut3/quick.sh "$@"
