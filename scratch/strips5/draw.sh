#!/bin/bash
# draw.sh LIB OUT.png : widths
l=$1; [ "$2" ] && export FIELD=1; for w in ${WIDTHS:-0.1 0.2 0.3 0.4 0.5 0.6}; do d=/tmp/strips/W/$l$2/$w; mkdir -p $d; for j in w1 w2; do LEFT=$w LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 /tmp/strips/job $j $d >> /tmp/strips/W/log; f="$f $d/$j-c.png"; done; done
/work/desk/gallery/sheet /tmp/strips/$l$2.png 4 $f
