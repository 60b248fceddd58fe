# mk.sh LIBDIR OUT : after.cpp linked with a library
cd /tmp/dr; ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/work/draws -c /work/desk/house35/after.cpp -o after.o && g++-12 after.o -fuse-ld=lld $1/libqdVerifier.so.1 -Wl,-rpath,$1 -o $2
