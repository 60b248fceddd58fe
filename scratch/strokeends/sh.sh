# sh.sh OUT VIEWFILE SIZE TIMES FOLDER...: middle of near views side by side
o=$1; l=$2; h=$3; m=$4; shift 4; t=$(mktemp -d); n=0; fs=()
for v in $(cat $l); do for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop "$d/$v.png" $((632-h)) $((474-h)) $((2*h)) $((2*h)) $m $g; fs+=($g); done; done
/work/desk/gallery/sheet $o ${COLS:-4} "${fs[@]}"; rm -r $t
