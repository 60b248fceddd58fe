# at.sh LIB PROG JOB X0 X1 Y0 Y1 Z0 Z1
cd /tmp/feet; export X0=$4 X1=$5 Y0=$6 Y1=$7 Z0=$8 Z1=$9; mkdir -p gd; LD_PRELOAD=libs/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 $2 $3@0,0,0,1,0,0 gd | grep '^E' | sort -u
