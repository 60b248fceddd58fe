# rep.sh PERFDATA [N]: inclusive and own shares
timeout 250 perf report -i $1 --children --no-inline -g none --stdio 2>/dev/null | grep -v '^#' | sed -E 's/pictures_benchm|l[0-9a-z]+ +(lib|l[0-9]|\[)/\1/; s/Verifier:://g; s/cadcam:://g; s/std:://g; s/ +/ /g' | cut -c1-190 | head -${2:-70}
