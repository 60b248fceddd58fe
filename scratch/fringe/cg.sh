# cg.sh PROGRAM FILTER: instructions in millions, total minus start
for f in "${@:2}"; do
valgrind --tool=callgrind --callgrind-out-file=/tmp/fringe/cg.$$.out "$1" --benchmark_filter="$f" 2>&1 | grep -E "Collected" | awk -v f="$f" '{print f, $NF/1e6}'
done
