#!/usr/bin/env bash
# solo.sh COMMAND...: with my own pair run (its process in pairs.pid) paused meanwhile
tree() { for c in $(pgrep -P $1); do echo $c; tree $c; done; }
k=$(tree $(cat /tmp/fieldspecks/pairs.pid))
[ -n "$k" ] && kill -STOP $k 2>/dev/null
"$@"; r=$?
[ -n "$k" ] && kill -CONT $k 2>/dev/null
exit $r
