p=$1; shift
for k in ${KINDS:-1 2 3 4}; do for v in $*; do valgrind --tool=callgrind --instr-atstart=no --callgrind-out-file=/tmp/wb.$v.$k.out /tmp/wb.$v $k $p 2>&1 | grep -E "Collected|fall" | sed "s/^.*Coll/$v $k Coll/" | tr '\n' ' '; done; echo; done
