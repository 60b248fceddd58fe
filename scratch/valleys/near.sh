#!/bin/bash
# near.sh LIBNAME OUT [SIZE]: A148's three places, near, and from afar
mkdir -p $2; cd $2; rm -f *.png; export LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1; s=${3:-6}; /tmp/pinch/job D148@112.9,40.2,11.3,$s,-50,30 D148@42,40,11.3,$s,-50,30 D148@30,44.3,11.3,$s,-50,30 D148@75,85,12,193.85,-50,30 . >/dev/null
unset LD_PRELOAD; mv *75,85*.png A148-a.png; /work/desk/gallery/sheet $2.png 3 D*.png
