#!/bin/bash
# short.sh NAME LIB: jobs with threads only
cd /tmp/runins; n=$1; rm -rf pics/$n; mkdir -p pics/$n/p; export LD_LIBRARY_PATH=$PWD/$2.lib OMP_NUM_THREADS=1
for j in A\ k17 A\ k18 A\ k21 A\ k26 C\ n27 C\ n30 C\ n31 C\ n43 C\ n44 C\ h11 P\ m03 P\ r02 P\ n19 P\ b03 P\ n03; do echo $j; done | xargs -P 4 -L1 bash -c 'if [ $0 = P ]; then BOARDS=1 tl/p $1 pics/'$n'/p; else ./base$0 $1 pics/'$n'; fi' > pics/$n/log 2>&1
./sc truth pics/${3:-base} pics/$n;  ./crops pics/${3:-base} pics/$n $n.diff.png 4 30 > $n.diff; ./crops pics/${3:-base}/p pics/$n/p $n.diffp.png 4 30 >> $n.diff
