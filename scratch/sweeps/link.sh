# link.sh WORKTREE SOURCE OUT: a host against what that worktree's turning benchmark stands on
cd "$1/build/release"
l=$(awk '/^build turning_benchmark:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I"$1" "$2" -fuse-ld=lld $l -o "$3"
