#!/usr/bin/env bash
# all.sh LIB: pictures of all height-field jobs, to /tmp/dr/g/LIB
o=/tmp/dr/g/$1; mkdir -p $o; cd /tmp/dr; export LD_LIBRARY_PATH=/tmp/dr/$1
./all f g $o > $o.f.log & ./all e q u x s m r t n $o > $o.e.log & ./job j $o > $o.j.log & wait
