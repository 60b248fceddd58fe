#!/bin/bash
# cells.sh FINER JOB x,y,z,r: what cells around a place got
cd /tmp/thorns; rm -f junk.log; FINER=$1 TDBG=$3 ./d.sh ${LIB:-tho-dbg} junk $2; grep -v "^[AB][0-9]" junk.log
