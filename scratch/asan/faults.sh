source /tmp/asan.env
export QD_ROOT=/tmp/asan.tree QD_BUILD=/tmp/asan.tree/build/asan QD_JOBS=${1:-1} QD_SECONDS=200
mkdir -p /tmp/asan.faults; cp -r /work/shared/faults /tmp/asan.faults/ 2>/dev/null
cd /tmp/asan.faults/faults
sed -i 's#^  timeout .*#  mkdir -p /tmp/asan.faults/out; timeout "${QD_SECONDS:-120}" "$program" >"$program.out" 2>\&1 </dev/null#; s#^  code=$?#  code=$?; cp "$program.out" /tmp/asan.faults/out/${name//\\//-}.log#; s#-O1 -g1 -w#-O1 -g1 -w -fsanitize=address,undefined#' run
CXX="ccache g++-12" nice -n 10 ./run > /tmp/asan.faults/result 2>&1
