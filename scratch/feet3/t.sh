# t.sh V FILTER: tests with SharpNails of variant V
cd /work/feet/build/release; n=/tmp/feet/libs/$1
[ -e $n/tests ] && [ $n/tests -nt $n/SharpNails.o ] || { c=$(sed "s#-o api_tests #-o $n/tests $n/SharpNails.o #; s#&& :\$##; s#^: && ##" /tmp/feet/tcmd); eval "$c"; }
$n/tests --gtest_filter="$2" 2>&1 | grep -v "RUN\|^\[---" > $n/t.log$3; grep "FAILED.*ms" $n/t.log$3 | sort -u
