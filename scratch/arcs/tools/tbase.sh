#!/bin/bash
# tbase.sh OUT OBJFOLDER: api_tests with these objects in place of the worktree's
cd /work/arcs/build/release; l=$(ninja -t commands api_tests | tail -1); objs=$(ls $2/*.o | grep -v OpenGLOutput | tr '\n' ' ')
l=$(sed -E "s# -o api_tests # $objs -Wl,-z,muldefs -o $1 #" <<<"$l"); eval "$l" 2>&1 | grep -v warning | head -5
