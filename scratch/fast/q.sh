# q.sh OUT LIB... -- PROGRAM...: builds some libraries of /work/fast and links programs into /tmp/b/OUT
out=$1; shift; libs=(); while [ "$1" != -- ]; do libs+=(lib$1.a); shift; done; shift
cd ${ROOT:-/work/fast-next}; ninja -C build/release -j3 "${libs[@]}" 2>&1 | grep -E 'error|FAILED|warning' -A5; mkdir -p /tmp/b/$out
for p in "$@"; do cp -n /tmp/b/fin/$p.o /tmp/b/$out/ ; libraries=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build/release/build.ninja)
(cd build/release; g++-12 /tmp/b/$out/$p.o -fuse-ld=lld $libraries -o /tmp/b/$out/${p}_benchmark); done
