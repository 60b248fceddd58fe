cd /tmp/lead; export PROCS=2; o=/tmp/calm/$2; rm -rf $o; mkdir -p $o
./many.sh $1 $o/f /tmp/judgeTf/job A85 A78 A96
./many.sh $1 $o/f /tmp/judgeUf/jh h262
