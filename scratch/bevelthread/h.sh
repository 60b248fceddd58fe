# h.sh OUT VIEW ENV...: h280 at a view
mkdir -p /tmp/bevelthread; cd /tmp/bevelthread; export LD_PRELOAD=${LIB:-/tmp/lead/k0}/libqdVerifier.so.1; o=$1; v=$2; shift 2; mkdir -p $o; env "$@" /tmp/judgeUb/prog h280$v $o | grep -v "^h280"
