ulimit -v 4000000
export SHOWBORDER=1
for ((i=0;i<$3;i+=10)); do timeout 900 $1 s $(($2+i)) 10 > $4.tmp 2>&1; grep -q border $4.tmp && echo "BLOCK $(($2+i))" >> $4; grep -v "0 faulty" $4.tmp >> $4; echo $(($2+i+10)) > $4.at; done
