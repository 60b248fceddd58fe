#!/usr/bin/env bash
# all.sh LIB: pictures of all height-field jobs, to /tmp/mi/g/LIB
o=/tmp/mi/g/$1; mkdir -p $o $o.j; cd /tmp/mi; export LD_LIBRARY_PATH=/tmp/mi/$1
./all f g $o > $o.f.log & ./all e q u x s m r t n $o > $o.e.log & ./job j m h $o.j > $o.j.log & wait
