#!/bin/bash
# draws all jobs, saving pictures
cd /tmp/folds; mkdir -p s p; ulimit -v 6000000
prog() { case $1 in A7?|A8?|A9?|A100) echo /tmp/lead/ms/jTf;; A10[1-9]|A11?|A12[0-5]) echo /tmp/lead/ms/jUf;; A12[6-9]|A13?|A140) echo /tmp/judgeVf/job;; A14[1-9]|A15[0-5]) echo /tmp/judgeWf/job;; A15[6-9]|A16?|A170) echo /tmp/judgeXf/job;;
 B7?|B8?|B9?|B100) echo /tmp/lead/ms/jTb;; B10[1-9]|B11?|B12[0-5]) echo /tmp/lead/ms/jUb;; B12[6-9]|B13?|B140) echo /tmp/judgeVb/prog;; B14[1-9]|B15[0-5]) echo /tmp/judgeWb/prog;; B15[6-9]|B16?|B170) echo /tmp/judgeXb/prog;; esac; }
one() { [ -e s/$1 ] || SAVE=/tmp/folds/s/$1 LD_PRELOAD=/tmp/lead/foldsdump/libqdVerifier.so.1 $(prog $1) $1 p; }
export -f prog one
first="A78 A89 A98 A115 A119 A81 A118 B80 A91 A95 B110 B79 A140 A85 B105 B109 A168 A148 B123"
(printf '%s\n' $first; for j in $(seq 76 170); do for m in A B; do [[ " $first " == *" $m$j "* ]] || echo $m$j; done; done) | xargs -P 2 -I{} bash -c 'one {}' > save.log 2>&1
