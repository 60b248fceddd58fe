import re,sys,collections
names={}; files={}; fn=None; tgt=None; skip=False
c=collections.Counter(); cost=collections.Counter()
for l in open('/tmp/YOURS/cg'):
    m=re.match(r'(fn|cfn)=\((\d+)\)(?: (.*))?',l)
    if m:
        k,i,n=m.groups()
        if n: names[i]=n
        if k=='fn': fn=names.get(i)
        else: tgt=names.get(i)
        continue
    if l.startswith('calls='):
        n=int(l[6:].split()[0]); skip=(tgt,fn,n); continue
    if skip:
        m=re.match(r'([+\-]?\d+|\*) (\d+)',l)
        if m and sys.argv[1] in skip[0]: c[(skip[0][:90],skip[1][:90])]+=skip[2]; cost[(skip[0][:90],skip[1][:90])]+=int(m[2])
        skip=False
for k,v in cost.most_common(12): print('%8.1fM %9d calls  %s  <- %s'%(v/1e6,c[k],k[0],k[1]))
