# acc.sh V: nails of nine paths with variant V against those of ff0
cd /work/flatfast/build/release; libs=$(awk -v n="build fiveAxes_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja | sed 's#/usr/lib/x86_64-linux-gnu/libbenchmark_main.a##')
[ -e /tmp/ff/lengths.o ] || g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/tmp/b/src -I/work/flatfast -c /work/desk/swingspeed/lengths.cpp -o /tmp/ff/lengths.o
g++-12 /tmp/ff/lengths.o $(ls /tmp/ff/ov/$1/*.o 2>/dev/null) -fuse-ld=lld -Wl,--allow-multiple-definition $libs -o /tmp/ff/len.$1 || exit
cd /tmp/ff;  XDG_CONFIG_HOME=/tmp/b/conf ./len.$1 $1.bin; [ -e ff0.bin ] && { mkdir -p acc.$1; ln -sf ../$1.bin acc.$1/new.bin; ln -sf ../ff0.bin acc.$1/ref.bin; cd acc.$1; python3 /work/desk/swingspeed/differences.py; }
