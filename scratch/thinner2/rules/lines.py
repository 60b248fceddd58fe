import sys,re,collections
# lines within functions matching NAME, by file:line
name=sys.argv[1]; fl=None; fn=None; names={}; files={}
c=collections.Counter(); skip=False
cur=0
for l in open('/tmp/YOURS/cg'):
    m=re.match(r'(fl|fi|fe|fn|cfn|cfi|cfl|cob|ob)=\((\d+)\)(?: (.*))?',l)
    if m:
        k,i,n=m.groups()
        d=files if k in('fl','fi','fe','cfi','cfl') else names
        if n: d[i]=n
        if k in('fl','fi','fe'): fl=files.get(i)
        if k=='fn': fn=names.get(i)
        continue
    if l.startswith('calls='): skip=True; continue
    m=re.match(r'([+\-]?\d+|\*) (\d+)',l)
    if m:
        p=m[1]
        cur = cur if p=='*' else cur+int(p) if p[0] in '+-' else int(p)
        if skip: skip=False; continue
        if fn and name in fn: c[(fl.split('/')[-1],cur)]+=int(m[2])
tot=sum(c.values()); print(tot/1e6)
for (f,n),v in c.most_common(45): print('%7.1f %s:%d'%(v/1e6,f,n))
