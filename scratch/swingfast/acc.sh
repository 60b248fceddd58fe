#!/bin/bash
# acc.sh V: nails of nine paths against ref
cd /work/swingfast/build/release; libs=$(awk -v n="build fiveAxes_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja | sed 's#/usr/lib/x86_64-linux-gnu/libbenchmark_main.a##')
cd /tmp/sf/lib; g++-12 /tmp/sf/lengths.o /tmp/sf/ov/$1/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $libs -o /tmp/sf/len.$1
cd /tmp/sf;  XDG_CONFIG_HOME=/tmp/b/conf ./len.$1 $1.bin; mkdir -p acc.$1; ln -sf ../$1.bin acc.$1/new.bin; ln -sf ../ref.bin acc.$1/ref.bin; cd acc.$1; python3 /work/desk/swingspeed/differences.py
