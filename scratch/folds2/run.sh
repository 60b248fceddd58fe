run () 
{ 
    D=$1;
    awk '/^B/{print $3, "'$D'/s/"$1}' $D/log | while read n f; do
        [ -e $f ] && echo $n $f;
    done | xargs ./crumbs
}
