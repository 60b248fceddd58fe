# mk.sh NAME: the worktree's library as NAME.lib
cmake --build /work/threads4/build/release -j3 --target qdVerifier 2>&1 | grep -E "error|warning:|Linking CXX shared|no work"; mkdir -p /tmp/threads4/$1.lib; cp -L /work/threads4/build/release/libqdVerifier.so.1 /tmp/threads4/$1.lib/
