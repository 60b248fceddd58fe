#!/bin/bash
# link.sh OUT MAIN.cpp [WORKTREE]: links a trial program against a worktree's libraries (default: /work/bodies2)
ROOT=${3:-/work/bodies2} exec /work/desk/selfcut3/quick.sh $2 $1
