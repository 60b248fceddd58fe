#!/bin/bash
printf '%s\n' A135 A149 B156 A127 B119 A78 B79 $(grep ^A /tmp/jobs) $(grep ^B /tmp/jobs) | xargs -P 2 -L1 bash /work/desk/dents/save.sh
