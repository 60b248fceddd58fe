#!/usr/bin/env bash
# ablate.sh LETTERS...: pictures with each rule off, and which differ
export LD_LIBRARY_PATH=/tmp/fs/abl
one() { o=/tmp/fs/a.$1; mkdir -p $o; [ "$1" = none ] && unset OFF || export OFF=$1
 /tmp/fs/fast f g e q u x s m r n t01 t02 $o > /tmp/fs/alog.$1
 t=$(awk '{for(i=1;i<=NF;i++) if($i=="triangles:") s+=$(i-1)} END{print s}' /tmp/fs/alog.$1)
 [ "$1" = none ] || echo "$1 $t: $(/tmp/fs/differ /tmp/fs/a.none $o | tr -d '\n' | cut -c1-420)" >> /tmp/fs/ablation
 }
export -f one
printf '%s\n' "$@" | xargs -P3 -I{} bash -c 'one {}'
