#!/usr/bin/env bash
# one.sh N: what pictures and meshes notice when rule N is off
n=$1; d=/tmp/shape/m$n; mkdir -p $d; cd /work/desk/shape/bin
export XDG_CONFIG_HOME=/tmp/shapecfg OFF=$n MESH=1 OMP_NUM_THREADS=1
timeout 300 ./gallery b02 b03 b09 b12 b18 n02 n05 n11 $d > $d/log 2>&1
( echo "== $n: $(grep -c failed $d/log) failed"; ./differ /tmp/shape/base $d | head -5 | tr '\n' ';'; echo
  OFF=0 timeout 200 ./meshdiff /tmp/shape/base $d $(cd $d; ls *.mesh *.reduced) | sort -k7 -rn -t' ' | awk '{w=$7+0; print w, $0}' | sort -rn | cut -d' ' -f2- | head -3 ) > /tmp/shape/r$n 2>&1
rm -f $d/*.mesh $d/*.reduced
