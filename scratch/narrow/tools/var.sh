# var.sh NAME 'ENV=..' : draws the short list with the trial library into hNAME
cd /tmp/narrow13; ln -sfn T.lib $1.lib; rm -rf h$1
for j in ${JOBS:-"O_h143" "P_h172" "M_h111" "P_z95" "O_z70"}; do echo $1 ${j/_/ }; done | env $2 xargs -P 3 -L1 bash draw.sh
/tmp/cmp/spots2 hO h$1 $1.png 24
