cd /tmp/vol; for d in "$@"; do for x in ${X}; do echo "$d ${x//,/ }"; done; done | xargs -P ${J:-3} -L 1 bash cg.sh
for x in $X; do t=${x##*,}; echo $t $(for d in "$@"; do grep -h Collected $t.$d.log|sed 's/.*: //'; done); done
