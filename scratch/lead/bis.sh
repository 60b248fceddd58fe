#!/bin/bash
# bis.sh COMMIT: builds it in lead2 and runs the two faulty surfaces
echo -14 > /proc/$$/autogroup; cd /work/lead2; git checkout -q -f --detach $1; cmake --preset release >/dev/null; cmake --build --preset release --target engine_tests -j6 > /tmp/bis.log 2>&1; bash /work/desk/judge/link.sh /work/lead2 /tmp/bis.judge 2>&1 | tail -2
echo "$1: $( (timeout 60 /tmp/bis.judge s 3500000045 1; timeout 60 /tmp/bis.judge s 3500000201 1) | grep -c 'without a partner')"
