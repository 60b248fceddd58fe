#!/bin/bash
# rep.sh V...: replays all recorded jobs with r-V into T-V
cd /tmp/ns; for v in $*; do ./r-$v $(ls d/*.s | sed 's/\.s$//') > T-$v; done
