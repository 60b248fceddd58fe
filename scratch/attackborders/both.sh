#!/usr/bin/env bash
# both.sh MODEL NAILS MODE JOB [OPTIONS [v]]: the picture without and with smooth borders (libraries in OFF and ON)
cd /work/desk/attackborders; T=/tmp/ab.$$; mkdir -p $T
LD_LIBRARY_PATH=${OFF:-off8} ./host $1 $2 $3 $4 $T/o $5 & LD_LIBRARY_PATH=${ON:-t8} ./host $1 $2 $3 $4 $T/n $5; wait
echo "model $1 nails $2 mode $3 job $4 $5"; ./compare $T/o $T/n $2 $6; rm -r $T
