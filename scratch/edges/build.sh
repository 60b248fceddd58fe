x=$1; cd /tmp/edges/fork
sed "s#\"\\([a-z.]*\\)\\.inc\"#\"/work/desk/judge$x/\\1.inc\"#; s#/work/desk/judge$x/main.inc#/work/desk/oneedge/main.fork.inc#" /work/desk/judge$x/judge.cpp > $x.cpp
sed -i '1i #include <sys/wait.h>\n#include <unistd.h>\n#include <filesystem>\n#include <sstream>' $x.cpp
ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I/work/edges -c $x.cpp -o $x.o && g++-12 $x.o /tmp/edges/fork/lib/libqdVerifier.so.1 -lEGL -lGL -lGLU -o f$x
