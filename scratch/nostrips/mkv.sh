#!/bin/bash
# mkv.sh V: programs r-V (replays lines) and g-V (draws again) with /tmp/ns/v/V's sources
R=qdVerifierCore/src/rendering; s=(); for f in PictureEdges PictureLines; do [ -e /tmp/ns/v/$1/$R/$f.cpp ] && s+=(/tmp/ns/v/$1/$R/$f.cpp) || s+=(/work/nostrips/$R/$f.cpp); done
INC=/tmp/ns/v/$1 /work/desk/nostrips/mk.sh /work/desk/strokes/replay.cpp /tmp/ns/r-$1 ${s[@]}
[ -n "$2" ] || INC=/tmp/ns/v/$1 /work/desk/nostrips/mk.sh /work/desk/feet/again.cpp /tmp/ns/g-$1 ${s[@]}
