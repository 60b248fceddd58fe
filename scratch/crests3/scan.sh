#!/bin/bash
# scan.sh "SETTINGS"...: pieces by radius
cd /work/crests3/build/release
for s in "$@"; do echo "== $s"; env $s ./api_tests --gtest_filter='*HaveWholeRoundRims*' | grep -E "^crest" | python3 -c "
import sys,collections
rows=collections.OrderedDict(); E=[]; bad=0
for l in sys.stdin:
    w=l.replace(':','').split(); k=(w[1],w[3]); e=w[5]; x=float(w[6])/125.66
    if e not in E: E.append(e)
    rows.setdefault(k,[]).append(x); bad+= (x>0.02 and abs(x-1.02)>0.12)
print('crest slope '+' '.join('%4s'%e for e in E)+'   pieces',bad)
for k,v in rows.items(): print('%5s %5s '%k+' '.join('   .' if x==0 else '%4.2f'%x for x in v))
"; done
