# t.sh V FILTER: tests with SharpNails of variant V (builds the library, too)
cd /work/foot/build/release; n=/tmp/foot/libs/$1
[ -e $n/SharpNails.o ] && [ $n/SharpNails.o -nt /tmp/foot/src/SharpNails+$1.cpp ] || /work/desk/foot/vlib $1 /tmp/foot/src/SharpNails+$1.cpp
[ -e $n/tests ] && [ $n/tests -nt $n/SharpNails.o ] || { c=$(sed "s#-o api_tests #-o $n/tests $n/SharpNails.o #; s#&& :\$##; s#^: && ##" /tmp/foot/tcmd); eval "$c"; }
$n/tests --gtest_filter="$2" 2>&1 | grep -v "RUN\|^\[---" > $n/t.log; grep "FAILED" $n/t.log | sort -u
