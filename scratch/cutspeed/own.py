# own.py PROFILE [N]: own M instructions by function
import sys,re,collections
names={}
def nm(s):
    m=re.match(r'\((\d+)\)(?: (.*))?$',s)
    if m[2]: names[m[1]]=m[2]
    return names.get(m[1],m[1])
c=collections.Counter(); fn='';skip=False
for l in open(sys.argv[1]):
    l=l.rstrip()
    if l.startswith('fn='): fn=nm(l[3:])
    elif l.startswith('cfn='): nm(l[4:])
    elif l.startswith('calls='): skip=True
    elif l and (l[0] in '+-*' or l[0].isdigit()):
        if skip: skip=False; continue
        p=l.split()
        if len(p)>1: c[re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::","",fn)[:100]]+=int(p[1])
for k,v in c.most_common(int(sys.argv[2]) if len(sys.argv)>2 else 40): print("%8.2f %s"%(v/1e6,k))
