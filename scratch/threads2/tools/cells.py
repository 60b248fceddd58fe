import re
t=open('/tmp/th2/o1.txt').read()
seen=set()
for b in re.split(r'(?=^CELL)',t,flags=re.M)[1:]:
    k=b.split('\n')[0]
    if k in seen: continue
    seen.add(k); print(b.split('BESIDE')[0].split('NAIL')[0][:2300])
