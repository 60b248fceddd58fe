import sys,re,collections
def read(p):
    names={}
    def nm(s):
        m=re.match(r'\((\d+)\)(?: (.*))?$',s)
        if m[2]: names[m[1]]=m[2]
        return names.get(m[1],m[1])
    own=collections.Counter();calls=collections.Counter();incl=collections.Counter();fn='';skip=False
    for l in open(p):
        l=l.rstrip()
        if l.startswith('fn='): fn=nm(l[3:])
        elif l.startswith('cfn='): c=nm(l[4:])
        elif l.startswith('calls='): skip=True; calls[c]+=int(l[6:].split()[0])
        elif l and (l[0] in '+-*' or l[0].isdigit()):
            q=l.split()
            if skip: skip=False; incl[c]+=int(q[1]) if c!=fn else 0; continue
            if len(q)>1: own[fn]+=int(q[1])
    return own,calls,incl
own,calls,incl=read(sys.argv[1]); n=int(sys.argv[2])
print("total",sum(own.values())/1e6)
for k,v in own.most_common(n): print("%8.1f own %8.1f incl %9d calls %s"%(v/1e6,incl[k]/1e6,calls[k],k.replace("Verifier::","")[:110]))
