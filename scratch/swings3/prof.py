import sys,re,collections
def read(p):
    names={}
    def nm(s):
        m=re.match(r'\((\d+)\)(?: (.*))?$',s)
        if m[2]: names[m[1]]=m[2]
        return names.get(m[1],m[1])
    own=collections.Counter();calls=collections.Counter();fn='';skip=False
    for l in open(p):
        l=l.rstrip()
        if l.startswith('fn='): fn=nm(l[3:])
        elif l.startswith('cfn='): c=nm(l[4:])
        elif l.startswith('calls='): skip=True; calls[c]+=int(l[6:].split()[0])
        elif l and (l[0] in '+-*' or l[0].isdigit()):
            q=l.split()
            if skip: skip=False; continue
            if len(q)>1: own[fn]+=int(q[1])
    return own,calls
a,ac=read(sys.argv[1]); b,bc=read(sys.argv[2])
for k in sorted(set(a)|set(b),key=lambda k:-abs(b[k]-a[k]))[:10]: print("%8.1f %8.1f %+7.1f %9d %9d %s"%(a[k]/1e6,b[k]/1e6,(b[k]-a[k])/1e6,ac[k],bc[k],k.replace("Verifier::","")[:90]))
