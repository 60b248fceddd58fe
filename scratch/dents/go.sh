#!/bin/bash
# go.sh LIB OUT: dents of 15 to 40 degrees on both models
mkdir -p $2; export LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1
for a in ${ANGLES:-10 14 18.2 22 26 30}; do for k in ${KINDS:-equal over}; do ANGLE=$a ./rims $k $2/$k-$a-f.png; BOARDS=1 ANGLE=$a ./rims $k $2/$k-$a-b.png; done; done
./rims rows $2/rows-f.png; BOARDS=1 ./rims rows $2/rows-b.png
