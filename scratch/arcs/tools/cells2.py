import re,sys
t=open('/tmp/ar/o1.txt').read(); seen=set(); m=sys.argv[1] if len(sys.argv)>1 else ''
for b in re.split(r'(?=^CELL)',t,flags=re.M)[1:]:
    k=b.split('\n')[0]
    if k in seen or m not in b: continue
    seen.add(k)
    out=[l for l in b.split('\n') if not l.startswith(('BESIDE','NAIL','BEFORE','AFTER','    end x','B1'))]
    print('\n'.join(out)[:2600])
