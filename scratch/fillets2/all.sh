#!/usr/bin/env bash
# all.sh LIB: pictures of all height-field jobs, to /tmp/fi/g/LIB
o=/tmp/fi/g/$1; mkdir -p $o $o.j; cd /tmp/fi; export LD_LIBRARY_PATH=/tmp/fi/$1
./all f g $o > $o.f.log & ./all e q u x s m r t n $o > $o.e.log & ./job j m h $o.j > $o.j.log & wait
