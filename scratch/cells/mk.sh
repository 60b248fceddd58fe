# mk.sh LIBDIR OUT : loop.cpp linked with a library
cd /tmp/ce; [ loop.o -nt loop.cpp ] || g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/work/cells -c loop.cpp -o loop.o; g++-12 loop.o -fuse-ld=lld $1/libqdVerifier.so.1 -Wl,-rpath,$(realpath $1) -o $2
