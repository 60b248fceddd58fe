f="-std=c++20 -O2 -w -ffp-contract=off -I/work/nostrips"
ccache g++-12 $f -c $1 -o $2.o && g++-12 $2.o /tmp/lead/ns0/libqdVerifier.so.1 -lEGL -lGL -lGLU -o $2
