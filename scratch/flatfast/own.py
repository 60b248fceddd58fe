import sys,re,collections
def read(p):
    names={}; own=collections.Counter(); fn=None; nxt=False
    for l in open(p):
        l=l.rstrip()
        if l.startswith('fn=') or l.startswith('cfn='):
            m=re.match(r'(c?fn)=\((\d+)\)(?: (.*))?$',l)
            if m[3]: names[m[2]]=m[3]
            if m[1]=='fn': fn=names[m[2]]
        elif l.startswith('calls='): nxt=True
        elif re.match(r'[0-9+*-]',l):
            if nxt: nxt=False
            else:
                s=l.split()
                if len(s)>1: own[fn]+=int(s[1])
    return own
def short(n): return re.sub(r"\(.*","",re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::|SI::","",n))[:90]
t=[collections.Counter() for _ in sys.argv[1:]]
for i,p in enumerate(sys.argv[1:]):
    for k,v in read(p).items(): t[i][short(k)]+=v/1e6
print(*["%8.1f"%sum(x.values()) for x in t])
for k in sorted(set().union(*t),key=lambda k:-max(x[k] for x in t))[:75]: print(*["%8.1f"%x[k] for x in t],k)
