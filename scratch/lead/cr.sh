#!/bin/bash
# cr.sh LIB: B84 with finer nails
cd /tmp/lead; for f in 1.5 2 1.3; do FINER=$f LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 /tmp/lead/ms/jTb B84 /tmp/cr > /dev/null 2>&1; echo "$1 $f $?"; done 2>/dev/null
