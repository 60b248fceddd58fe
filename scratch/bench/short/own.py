import re,collections,sys
def own(p):
    names={};c=collections.Counter();fn='';skip=False
    def nm(s):
        m=re.match(r'\((\d+)\)(?: (.*))?$',s)
        if m[2]: names[m[1]]=m[2]
        return names.get(m[1],m[1])
    for l in open(p):
        l=l.rstrip()
        if l.startswith('fn='): fn=nm(l[3:])
        elif l.startswith('cfn='): nm(l[4:])
        elif l.startswith('calls='): skip=True
        elif l and (l[0] in '+-*' or l[0].isdigit()):
            if skip: skip=False; continue
            q=l.split()
            if len(q)>1: c[re.sub(r'\(.*','',fn.replace('(anonymous namespace)::','').replace('Verifier::',''))]+=int(q[1])
    return c
a=own(sys.argv[1]); b=own(sys.argv[2]); n=int(sys.argv[3]) if len(sys.argv)>3 else 40
print("%8.1f %8.1f"%(sum(a.values())/1e6,sum(b.values())/1e6))
for k in sorted(set(a)|set(b),key=lambda k:-max(a[k],b[k]))[:n]: print("%8.1f %8.1f %+8.1f %s"%(a[k]/1e6,b[k]/1e6,(b[k]-a[k])/1e6,k[:100]))
