#!/bin/bash
# try.sh NAME: library of the worktree, three places at 0.96
/tmp/ar/go2.sh $1; cd /tmp/ar; mkdir -p s.${1}0.96; FINER=0.96 ./save.sh ar-$1 s.${1}0.96 B105 B172 B103; ./zoom.sh z1.png 10 s.${1}0.96 "B105 676,188"; ./zoom.sh z2.png 10 s.${1}0.96 "B172 630,358"; ./zoom.sh z3.png 10 s.${1}0.96 "B103 900,480"; /work/desk/gallery/sheet z.png 1 z1.png z2.png z3.png; date
