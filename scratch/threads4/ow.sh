cd /tmp/threads4; l=$1; o=$2; shift 2; mkdir -p $o; LD_PRELOAD=/tmp/threads4/$l.lib/libqdVerifier.so.1 ./own "$@" $o
