# te.sh CORE ROUNDS PROGRAM...: processor times of old and fin into tme/PROGRAM
core=$1; rounds=$2; shift 2; cd /tmp/b; . ./env.sh
for p in "$@"; do taskset -c $core timeout 300 python3 /work/desk/quickmesh2/tm1.py $p . $rounds old fin > tme/$p 2>tme/$p.err; done
