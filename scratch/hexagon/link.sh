cd /work/hexagon/build/release
g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I/work/hexagon $1 -o $2 -fuse-ld=lld $(awk '/^build api_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); sub(/libapi.a  .*libgtest_main.a/,"libapi.a"); print; exit}' build.ninja)
