# lib.sh NAME: build this worktree's library into /tmp/lead/NAME
export CMAKE_BUILD_PARALLEL_LEVEL=2; cd /work/digits; cmake --build --preset release --target qdVerifier > /tmp/digits.build 2>&1 || grep -m5 error /tmp/digits.build
mkdir -p /tmp/lead/$1; cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/$1/libqdVerifier.so.1
