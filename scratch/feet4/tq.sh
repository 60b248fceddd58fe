n=$1; shift
env "$@" /tmp/feet/libs/$L/tests --gtest_filter='*FootOfAWallBesideARamp:*MilledWing:*NarrowFloorOf*:*SmallBoss:*EngravedLineThatClimbs:*AroundADrum:*CrossingGrooves*' 2>&1 | grep "FAILED.*ms" | sort -u > /tmp/feet/tq-$n
echo "$n $* : $(wc -l < /tmp/feet/tq-$n) $(tr -d '\n' < /tmp/feet/tq-$n | sed 's/\[  FAILED  \]//g')"
