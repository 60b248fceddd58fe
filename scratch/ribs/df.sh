for v in o w; do SHOW=1 LONG=1 ./show_$v d/$1-a.dump | sort -u > k$v; done
python3 - <<'P'
import re
def rd(f):
    d={}
    for l in open(f):
        m=re.match(r'(DRAWN|no   ) w (\S+) (raw.*)',l); d[m[3]]=(m[1],m[2])
    return d
a=rd('ko'); b=rd('kw')
for k in a:
    if k in b and a[k][0]!=b[k][0]: print(a[k],b[k],k[:420])
P
