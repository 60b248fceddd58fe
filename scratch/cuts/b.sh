# b.sh NAME PROGRAM...: builds and links benchmarks of /work/cuts into /tmp/b/NAME
cd /work/cuts; out=$1; shift; mkdir -p /tmp/b/$out
CMAKE_BUILD_PARALLEL_LEVEL=3 cmake --build --preset release --target $(for p; do echo ${p}_benchmark; done) 2>&1 | grep -E 'error|FAILED|ninja:|warning' 
cd /tmp/b; ./link.sh /work/cuts $out "$@"
