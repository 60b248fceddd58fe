#!/usr/bin/env bash
# var.sh LIB OUT [A78 A77 …]: field jobs into /tmp/fieldcolours/OUT (environment passes)
cd /tmp/lead; l=$1; o=/tmp/fieldcolours/$2; shift 2; t=(); u=(); for j in "$@"; do [ ${j#A} -le 100 ] && t+=($j) || u+=($j); done
export PROCS=${PROCS:-2}; [ ${#t[@]} = 0 ] || ./many.sh $l $o /tmp/lead/ms/jTf ${t[@]}; [ ${#u[@]} = 0 ] || ./many.sh $l $o /tmp/lead/ms/jUf ${u[@]}
