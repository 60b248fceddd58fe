#!/bin/bash
# yn.sh OUT.png LIB... -- JOB@VIEW...
o=$1; shift; L=(); while [ "$1" != -- ]; do L+=($1); shift; done; shift; d=$(mktemp -d); fs=()
for v in "$@"; do for l in "${L[@]}"; do mkdir -p $d/$l; LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 /tmp/judgeY/boards $v $d/$l >/dev/null 2>&1; f=$(ls -t $d/$l/*.png | head -1); n=$d/$((${#fs[@]}+1000)).png; /tmp/lead/crop $f 232 74 800 800 1 $n; rm $f; fs+=($n); done; done
/work/desk/gallery/sheet $o ${#L[@]} "${fs[@]}"; rm -r $d
