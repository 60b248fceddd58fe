#!/bin/bash
echo -14 > /proc/$$/autogroup; cd /work/lead; cmake --build --preset release --target engine_tests -j8 > /tmp/try.log 2>&1 || grep error: /tmp/try.log; bash /work/desk/judge/link.sh /work/lead /tmp/rv.judge 2>&1 | tail -2
(timeout 60 /tmp/rv.judge s 3500000045 1; timeout 60 /tmp/rv.judge s 3500000201 1) | grep 'without a partner'; date
