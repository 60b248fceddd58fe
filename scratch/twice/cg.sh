cd /tmp/twice; mkdir -p pcg
LD_LIBRARY_PATH=/tmp/twice/$1.lib OMP_NUM_THREADS=1 timeout 170 valgrind --tool=callgrind --callgrind-out-file=/tmp/twice/cg.$1.$2 --toggle-collect='*qdvMoveIntersection::IntersectMove*' ./old $2@0,0,0,0.01,0,0 pcg 2>&1 | grep -E "Collected|refs"
