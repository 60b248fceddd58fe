W=/work/crests; D=/work/desk; cd /tmp/crests
b(){ ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$W -I$D/judgeJ -c $D/$1/judge.cpp -o $2.o && g++-12 $2.o lib.old/libqdVerifier.so.1 -Wl,-rpath,/tmp/crests/lib.old -lEGL -lGL -lGLU -o job$2; }
b rims R; b judgeJ J & b judgeH H & wait; b judgeG G & b judgeF F & wait; b judgeE E & b judgeA A & wait; b judgeD D & b judgeC C; wait; touch jobs.done
