S=/work/desk/broom6/covtree
git -C /work/main worktree list | grep -q broom6 || git -C /work/main worktree add --detach $S main
cd $S
cmake -G Ninja -S . -B /work/desk/broom6/cov -DCMAKE_CXX_COMPILER=g++-12 -DCMAKE_CXX_COMPILER_LAUNCHER="env;ccache" -DCMAKE_BUILD_TYPE=Release "-DCMAKE_CXX_FLAGS_RELEASE=-O1 -g0 --coverage -ffunction-sections" 
ninja -C /work/desk/broom6/cov -k 0 -j3 qdVerifier 
ninja -C /work/desk/broom6/cov -k 0 -j3 $(ninja -C /work/desk/broom6/cov -t targets all | grep -oE '^[A-Za-z0-9_]+_tests:' | tr -d :)
