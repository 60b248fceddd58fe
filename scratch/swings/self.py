# self.py A B [N]: own instructions by function of two profiles
import sys,re,collections
def read(p):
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
            if len(q)>1: c[re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::|std::array<double, 16ul>","",fn)[:120]]+=int(q[1])
    return c
a=read(sys.argv[1]);b=read(sys.argv[2])
for k in sorted(set(a)|set(b),key=lambda k:-max(a[k],b[k]))[:int(sys.argv[3])]: print("%8.1f %8.1f %+7.1f %s"%(a[k]/1e6,b[k]/1e6,(b[k]-a[k])/1e6,k))
