#!/bin/bash
# sub.sh LIB NAME: (env) the jobs that change, /tmp/teeth/NAME/f, and what differs from g0
cd /tmp/lead; o=/tmp/teeth/$2; rm -rf $o; mkdir -p $o
export PROCS=2
./many.sh $1 $o/f /tmp/judgeRf/job ${R:-A29 A33 A38 A48}
./many.sh $1 $o/f /tmp/judgeSf/job ${S:-A54 A51}
./many.sh $1 $o/f /tmp/judgeTf/job ${T:-A76 A77 A78 A84 A89 A94 h242 h245}
cd /tmp/teeth; mkdir -p $o/o; rm -f $o/o/*; for f in $o/f/*.png; do ln -s /tmp/teeth/${OLD:-g0}/f/$(basename "$f") $o/o/; done
SKIP=0 /tmp/cmp/spots2 $o/o $o/f $o.d.png ${N:-40} > $o.d.txt
/work/desk/teeth/crops.sh $o/f $o.c 2>/dev/null
