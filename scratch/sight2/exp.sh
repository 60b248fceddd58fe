#!/bin/bash
# exp.sh OUT: the worktree's drawing code with all constants of VisibleLines in the environment (kBehind=-1 ...) and DUMP=x,y,radius; edit /tmp/sight2/exp for more
python3 /work/desk/sight2/dump.py ${ROOT:-/work/sight2} /tmp/sight2/exp
/work/desk/sight2/link.sh replay $1 /tmp/sight2/exp
