# pl2.sh OUT FIRST LAST SPOTS HALF TIMES FOLDER...: FILE X,Y COUNT: centre of the block
o=$1; a=$2; b=$3; t=$4; h=$5; m=$6; shift 6
awk -v a=$a -v b=$b '$2 ~ /png/ && $1>=a && $1<=b {split($3,p,","); print $2" "p[1]+20","p[2]+20}' $t > /tmp/d2/pl.txt
COLS=${COLS:-6} bash /work/desk/digits/near.sh $o /tmp/d2/pl.txt $h $m "$@"
