#!/bin/bash
# at.sh OUT.png COLS SIZE "FINER JOB X,Y,Z"...: near views at places of the stock, by each library of LIBS
cd /tmp/thorns; o=$1; c=$2; z=$3; shift 3; fs=(); mkdir -p at
for p in "$@"; do set -- $p; for l in ${LIBS:-tho-2}; do for f in $1 ${MORE}; do mkdir -p at/$l.$f; v="$2@$3,$z,-50,30"; [ -e "at/$l.$f/$v.png" ] || FINER=$f PROCS=1 ./d.sh $l at/$l.$f $v; fs+=("at/$l.$f/$v.png"); done; done; done
/work/desk/gallery/sheet $o $c "${fs[@]}"
