# only the sources named: compile as the build does, link before the libraries
cd /work/fast-next; out=$1; shift; mkdir -p /tmp/b/$out; objs=()
for s in "$@"; do o=/tmp/b/$out/$(basename $s).o; cmd=$(ninja -C build/release -t commands CMakeFiles/triangulation.dir/$s.o | tail -1 | sed "s# -o CMakeFiles[^ ]*# -o $o#; s# -MF [^ ]*# -MF /tmp/b/$out/d#"); (cd build/release; eval "$cmd") || exit 1; objs+=($o); done
libraries=$(awk 'index($0,"build stockMeshes_benchmark:")==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build/release/build.ninja)
cd build/release; g++-12 /tmp/b/fin/stockMeshes.o ${objs[@]} -fuse-ld=lld $libraries -o /tmp/b/$out/stockMeshes_benchmark
