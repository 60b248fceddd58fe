cd /tmp/lead; export PROCS=2; l=$1; o=$2
./many.sh $l $o ms/jTb B100 B80 B88 B89
./many.sh $l $o ms/jUb B101 B102 B103 B105 B109 B113 B125
./many.sh $l $o /tmp/judgeVb/prog B126 B127 B129 B133 B136 B137 B140 h310 h311 h312 h313
./many.sh $l $o /tmp/judgeWb/prog B142 B155 h314
