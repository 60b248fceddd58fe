#!/bin/bash
# many2.sh "SETTING" OUT VIEWS: fields and boards
cd /tmp/fl; mkdir -p $2; { ls s/*.views; ls /tmp/bl/s/*.views; } | sed 's/.views//' | LP_NUM_THREADS=1 xargs -P 2 -I{} sh -c 'env '"$1"' ./replayt {} '$2'/$(basename {}) '${3:-ac}
