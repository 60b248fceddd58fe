cd /tmp/house
for l in $*; do for u in 0 1; do ( [ $u = 1 ] && export UPRIGHT=1; PICKS=200000 LD_LIBRARY_PATH=libs/$l ./job j01 j02 j07 j11 j20 m01 h01 j12 j21 cg > pick.$l.$u ) & done; done; wait
for u in 0 1; do diff pick.old.$u pick.wall.$u | grep -c '^<'; join -j1 <(awk '{print $1"_"$2"_"$3"_"$4, $(NF-2)$(NF-1)$NF, $6,$7,$8}' pick.old.$u | sort -u -k1,1) <(awk '{print $1"_"$2"_"$3"_"$4, $(NF-2)$(NF-1)$NF,$6,$7,$8}' pick.wall.$u| sort -u -k1,1) | awk '$2!=$6 || $3!=$7 || $4!=$8' | head -20; done
