#!/usr/bin/env bash
# host.sh WORKTREE SOURCE OUT: a program that only uses what hosts see
b=$(cd $1 && pwd); g++-12 -std=c++20 -O2 -g1 -w -ffp-contract=off -I$b $2 -L$b/build/release -lqdVerifier -Wl,-rpath,$b/build/release -lEGL -lGL -o $3
