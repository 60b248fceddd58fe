# tv.sh NAME ENV...
cd /work/feet/build/release; n=$1; shift
env "$@" /tmp/feet/libs/${L:-V}/tests --gtest_filter='RenderedB*' 2>&1 | grep "FAILED.*ms" | sort -u > /tmp/feet/tv-$n
echo "$n $* : $(wc -l < /tmp/feet/tv-$n) $(tr -d '\n' < /tmp/feet/tv-$n | sed 's/\[  FAILED  \]//g')"
