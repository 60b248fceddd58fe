# cg.sh PROGRAM -> million instructions of Next, profile PROGRAM.out
cd /tmp/dr; rm -f $1.out*; XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread valgrind --tool=callgrind --toggle-collect=Next --callgrind-out-file=$1.out ./$1 2>&1 | grep -E "Collected|rror"
