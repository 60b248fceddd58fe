#!/bin/bash
# cnt.sh PROGRAM [SIZE]: M instructions of DrawAfterEveryMove on height fields, total, and inclusive of some functions
p=$1; s=${2:-100}
taskset -c ${C:-3} valgrind --tool=callgrind --callgrind-out-file=/tmp/rlf/cg.$p.$s '--toggle-collect=Verifier::PictureMaker::Make()' '--toggle-collect=*PictureMaker::PictureMaker*' ./bm/pb.$p --benchmark_filter="DrawAfterEveryMove/$s/1/" 2>&1 | grep Collected
callgrind_annotate --inclusive=yes /tmp/rlf/cg.$p.$s 2>/dev/null | grep -E 'ChooseEdges|JoinEdges|::Choose\(|MakePiece|FindSwept|IsBetween' | head -8
