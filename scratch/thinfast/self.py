import sys,re,collections
def load(f):
    names={};self_=collections.Counter();inc=collections.Counter();calls=collections.Counter()
    cur=None;skip=False;callee=None
    def nm(s):
        m=re.match(r'\((\d+)\)(?: (.*))?',s)
        if m.group(2): names[m.group(1)]=m.group(2)
        return names[m.group(1)]
    for l in open(f):
        l=l.rstrip()
        if l.startswith('fn='): cur=nm(l[3:])
        elif l.startswith('cfn='): callee=nm(l[4:])
        elif l.startswith('calls='): calls[callee]+=int(l[6:].split()[0]); skip=True
        elif re.match(r'[+\-*\d]',l) and cur:
            p=l.split()
            if len(p)<2: continue
            c=int(p[-1])
            inc[cur]+=c
            if skip: skip=False
            else: self_[cur]+=c
    return self_,inc,calls
fs=[load(f) for f in sys.argv[2:]]
n=int(sys.argv[1])
keys=sorted(set().union(*[set(s[0]) for s in fs]),key=lambda k:-max(abs(s[0][k]-fs[0][0][k]) if len(fs)>1 else s[0][k] for s in fs))
print([sum(s[0].values())/1e6 for s in fs])
for k in keys[:n]: print(*['%7.2f/%7.2f x%7d'%(s[0][k]/1e6,s[1][k]/1e6,s[2][k]) for s in fs],re.sub(r'Verifier::|cadcam::','',k)[:90])
