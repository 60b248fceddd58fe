import sys,re,collections
def read(p):
    names={}; calls=collections.Counter(); incl=collections.Counter(); cf=None; n=None
    def nm(s):
        m=re.match(r'\((\d+)\)(?: (.*))?$',s)
        if m[2]: names[m[1]]=m[2]
        return names.get(m[1],m[1])
    fn=None;nxt=False
    for l in open(p):
        l=l.rstrip()
        if l.startswith('fn='): fn=nm(l[3:])
        elif l.startswith('cfn='): cf=nm(l[4:])
        elif l.startswith('calls='): calls[cf]+=int(l[6:].split()[0]); nxt=True
        elif nxt:
            nxt=False; incl[cf]+=int(l.split()[1]) if cf!=fn else 0
    return calls,incl
a=read(sys.argv[1]); b=read(sys.argv[2]); w=sys.argv[3] if len(sys.argv)>3 else '.'
def short(n): return re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::","",n)[:110]
def key(n): return re.sub(r"\(.*","",short(n))
x=collections.defaultdict(lambda:[0,0,0,0])
for i,(c,inc) in enumerate((a,b)):
    for k in c:
        if re.search(w,k):
            x[key(k)][2*i]+=c[k]; x[key(k)][2*i+1]+=inc[k]/1e6
for k,v in sorted(x.items(),key=lambda t:-max(t[1][1],t[1][3]))[:int(sys.argv[4]) if len(sys.argv)>4 else 40]:
    print("%9d %9.1f %9d %9.1f  %s"%(*v,k))
