#!/bin/bash
# n.sh OUT [filters]: instruction counts versus old, sf0
cd /tmp/b; rm -f counts.$1; F=${2:-fiveAxes:ballLeaning fiveAxes:flatLeaning fiveAxes:ballSwinging fiveAxes:flatSwinging finishingPath:ThreeBoardsLeaning}
python3 count.py $1 4 $F
python3 - $1 <<'P'
import sys
def rd(w):
    try: return {" ".join(l.split()[:2]):float(l.split()[2]) for l in open("/tmp/b/counts."+w)}
    except OSError: return {}
o=rd("old"); s=rd("sf0"); n=rd(sys.argv[1])
for k,v in n.items(): print("%-45s old %8.1f sf0 %8.1f now %8.1f  /old %.3f /sf0 %.3f"%(k,o.get(k,0),s.get(k,0),v,v/o.get(k,1),v/s.get(k,v)))
P
