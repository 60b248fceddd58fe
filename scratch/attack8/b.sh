# b.sh NAME: links NAME.cpp against a release library; run with LD_LIBRARY_PATH=/tmp/lead/LIBNAME
cd /work/desk/attack8; ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/attack8 $1.cpp /tmp/lead/att8/libqdVerifier.so.1 -lEGL -lGL -lGLU -o /tmp/attack8.$1 2>&1 | grep -E "error|undefined" | head -20
