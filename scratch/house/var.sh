cd /tmp/house; n=$1; OFF=$n BASE=/tmp/house/base LD_LIBRARY_PATH=libs/sw2 nice ./jobd j h m01 m02 m03 m05 m06 m07 m08 m09 m11 m12 m13 m14 cg 2>&1 | grep -a DIFF > var.$n
echo "$n $(wc -l < var.$n) $(awk '{s+=$3} END {print s+0}' var.$n)" >> vars.txt
