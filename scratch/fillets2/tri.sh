#!/usr/bin/env bash
# tri.sh OLD NEW: triangles of all jobs, and those that changed by more than 5 %
cd /tmp/fi/g; join <(cat $1.{f,e,j}.log | sed -E 's/^(\S+) .* ([0-9]+) triangles.*/\1 \2/' | sort) <(cat $2.{f,e,j}.log | sed -E 's/^(\S+) .* ([0-9]+) triangles.*/\1 \2/' | sort) | awk '{a+=$2;b+=$3; if ($3>1.05*$2||$3<.95*$2) printf "%s %.2f  ", $1, $3/$2} END{print "\n" a, b, b/a}'
