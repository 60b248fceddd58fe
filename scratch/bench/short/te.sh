core=$1; shift; cd /tmp/b; . ./env.sh
for p in "$@"; do taskset -c $core timeout 200 python3 /work/desk/quickmesh2/tm1.py $p . 4 old eve > tme/$p 2>tme/$p.err; done
