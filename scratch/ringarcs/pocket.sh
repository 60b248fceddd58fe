# pocket.sh WORKTREE OUT: the pocket benchmark against that worktree (mkdir -p /tmp/ringarcs first)
set -e
root=$1; out=$2; build=$root/build/release
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
libraries=${libraries//\/usr\/lib\/x86_64-linux-gnu\/libgtest_main.a/}
[ -e /tmp/ringarcs/pocket.o ] || g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/work/ringarcs -c /work/ringarcs/benchmarks/engine/pocket.cpp -o /tmp/ringarcs/pocket.o
cd $build; g++-12 /tmp/ringarcs/pocket.o -fuse-ld=lld $libraries -lbenchmark_main -lbenchmark -lpthread -o $out
