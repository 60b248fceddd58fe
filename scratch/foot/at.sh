# at.sh LIB JOB X0 X1 Y0 Y1 Z0 Z1
cd /tmp/foot; export X0=$3 X1=$4 Y0=$5 Y1=$6 Z0=$7 Z1=$8; LD_PRELOAD=libs/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 ./prog $2@0,0,0,1,0,0 gd | grep '^E' | sort -u
