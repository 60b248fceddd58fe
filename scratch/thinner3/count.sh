cd /tmp/thinner3; mkdir -p xdg
LD_PRELOAD=$PWD/cb.so XDG_CONFIG_HOME=$PWD/xdg valgrind --tool=callgrind --instr-atstart=no --callgrind-out-file=$PWD/cg.$1.${3:-1} ./pb.$1 --benchmark_filter="DrawAfterEveryMove/$2/${3:-1}/" 2>&1 | grep -i "collected\|DrawAfter"
