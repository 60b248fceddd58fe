cd /work/desk/bodies4; ./q.sh $PWD/small.cpp /tmp/b4.small > /tmp/b4.smlog 2>&1
export OMP_NUM_THREADS=1
for v in 0 128; do (V=$v valgrind --tool=callgrind --callgrind-out-file=/tmp/b4.cg.$v --toggle-collect=Measure /tmp/b4.small 0 > /tmp/b4.sm.$v 2>&1) & done
V=0 /tmp/b4.small 0 > /tmp/b4.smq 2>&1; V=128 /tmp/b4.small 0 >> /tmp/b4.smq 2>&1; wait
