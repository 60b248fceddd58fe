# gal.sh LIB OUT: all boards' jobs B76 to B170
export PROCS=2
/tmp/lead/base.sh $1 $2 boards; /tmp/lead/many.sh $1 $2/b /tmp/judgeXb/prog $(seq -f B%g 156 170)
