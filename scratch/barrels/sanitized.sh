# builds sanitized libraries in a tree of its own; debug information is compressed, nothing goes into the cache
set -e
export CCACHE_READONLY=1
[ -d /tmp/barrels.san ] || (cd /work/barrels && git worktree add --detach /tmp/barrels.san main)
cd /tmp/barrels.san
cmake --preset $1 -DCMAKE_CXX_FLAGS_RELEASE="-O1 -g1 -gz" > /tmp/barrels.$1.conf
ninja -C build/$1 -j2 ${@:2}
