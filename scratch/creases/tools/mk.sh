#!/bin/bash
# mk.sh OUT PictureLines.cpp
MAIN=/tmp/cr2/replay2.cpp exec /work/desk/creases/mkr.sh "$@"
