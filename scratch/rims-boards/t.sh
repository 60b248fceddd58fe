#!/bin/bash
cd /tmp/rims; export OMP_NUM_THREADS=1
printf '%s\n' "1 Mb h115" "1 Mb h116" "1 Mb h117" "1 Mb h118" "1 Nb h131" "1 Nb h135" "1 Mb z25" "1 Nb z45" "1 Nb z34" "1 Ob z65" "2 Mb h115" "2 Mb h116" "2 Mb h117" "2 Nb h135" "2 Nb h131" | xargs -P 3 -L1 sh -c 'echo $0 $(FINER=$0 LD_PRELOAD='$1'/libqdVerifier.so.1 ./ends$1 $2)' | sort
