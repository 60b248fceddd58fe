source /work/desk/asan/env; here=/work/shared/faults; root=/tmp/breaker.asan; build=$root/build/asan
find $here -name '*.cpp' | sort -r | while read -r s; do
  n=${s#$here/}; n=${n%.cpp}; n=${n//\//-}
  [ -e /tmp/asan.faults/out/$n.log ] && continue
  grep -qE '^// links: parts' $s && continue
  ccache g++-12 -std=c++20 -O1 -g1 -w -fopenmp -ffp-contract=off -fsanitize=address,undefined -I$(dirname $s) -I$root -c $s -o /tmp/breaker.faults/$n.o 2>/dev/null &&
  g++-12 -fopenmp -fsanitize=address,undefined /tmp/breaker.faults/$n.o -L$build -lqdVerifier -Wl,-rpath,$build -lEGL -lGL -lGLU -o /tmp/breaker.faults/p 2>/dev/null || continue
  mkdir -p /tmp/breaker.faults/d; (cd /tmp/breaker.faults/d; timeout 25 /tmp/breaker.faults/p > /tmp/breaker.faults/out/$n.log 2>&1 </dev/null); rm -f /tmp/breaker.faults/$n.o
done
