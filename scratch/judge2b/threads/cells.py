import re,sys
t=open('/tmp/nb/o.txt').read(); seen=set(); want=sys.argv[1] if len(sys.argv)>1 else ''
for b in re.split(r'(?=^CELL)',t,flags=re.M)[1:]:
    k=b.split('\n')[0]
    if k in seen: continue
    seen.add(k)
    if want in b: print(b[:3000])
