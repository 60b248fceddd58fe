# SOURCE OUT: host with the sanitized mix
cd /work/desk/attack8; ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/attack8 -c $1 -o $2.o && g++-12 -fopenmp $2.o /tmp/attack8.mix/libqdVerifier.so.1.0.0 -lEGL -lGL -lGLU -fsanitize=address,undefined -Wl,-rpath,/tmp/attack8.mix -o $2
