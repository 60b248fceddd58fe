#!/bin/bash
# gal.sh LIB OUT: all fields, two at a time, worst ones first
first="A196 A89 A183 A115 A165 A129 A78 A118 A148 A149 A158 A186 A81 A77 A114 A117 A98 A97 A119 A125 A91"
rest=$(for j in $(cat /tmp/dr4/fields.txt); do case " $first " in *" $j "*) ;; *) echo $j;; esac; done | shuf --random-source=/bin/ls)
a=(); b=(); for j in $first $rest; do case " $(cat /tmp/dr4/have.txt) " in *" $j "*) continue;; esac; if [ ${#a[@]} -gt ${#b[@]} ]; then b+=($j); else a+=($j); fi; done
(for j in ${a[@]}; do PROCS=1 /tmp/lead/all250.sh $1 $2 $j > /dev/null; done) &
for j in ${b[@]}; do PROCS=1 /tmp/lead/all250.sh $1 $2 $j > /dev/null; done
wait; touch $2.done
