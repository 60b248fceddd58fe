cd /tmp/bf; (bash cg.sh $1 finishingPath 'ThreeBoardsLeaning/threads:1/' L; bash cg.sh $1 finishingPath 'ThreeBoardsWithRibs/threads:1/' R) & bash cg.sh $1 followedCuts 'CutFollowed/3/1/' F; wait
for t in L R F; do echo $t $(grep -h Collected $t.old.log $t.bf0.log $t.$1.log | sed 's/.*: //'); done
