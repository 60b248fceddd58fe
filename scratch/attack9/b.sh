# b.sh NAME: links NAME.cpp against a release library; run with LD_LIBRARY_PATH=/tmp/lead/LIBNAME
cd /work/desk/attack9; ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/attack9 $1.cpp /tmp/lead/att9/libqdVerifier.so.1 -lEGL -lGL -lGLU -o /tmp/attack9.$1 2>&1 | grep -E "error|undefined" | head -20
