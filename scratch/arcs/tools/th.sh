#!/bin/bash
# th.sh LIB OUT: first views of all boards with threads
cd /tmp/ar; PROCS=1 /tmp/n4/draw.sh $1 /tmp/ar/$2 $(cat /work/desk/threads2/tools/TH)
