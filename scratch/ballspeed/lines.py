# own instructions by source line: lines.py PROFILE FUNCTION-REGEX [N]
import sys,re,collections
names={};files={}
def nm(s,d):
    m=re.match(r'\((\d+)\)(?: (.*))?$',s)
    if m[2]: d[m[1]]=m[2]
    return d.get(m[1],m[1])
c=collections.Counter(); fl='';fn='';line=0;skip=False
for l in open(sys.argv[1]):
    l=l.rstrip()
    if l.startswith('fl='): fl=nm(l[3:],files)
    elif l.startswith(('fi=','fe=')): fl=nm(l[3:],files)
    elif l.startswith('fn='): fn=nm(l[3:],names)
    elif l.startswith(('cfi=','cfl=')): nm(l[4:],files)
    elif l.startswith('cfn='): nm(l[4:],names)
    elif l.startswith('calls='): skip=True
    elif l and (l[0] in '+-*' or l[0].isdigit()):
        p=l.split()
        line = line if p[0]=='*' else line+int(p[0]) if p[0][0] in '+-' else int(p[0])
        if skip: skip=False; continue
        if re.search(sys.argv[2],fn) and len(p)>1: c[(fl,line)]+=int(p[1])
print(sum(c.values())/1e6)
for (f,n),v in c.most_common(int(sys.argv[3]) if len(sys.argv)>3 else 25):
    try: t=open(f if f.startswith('/') else '/work/ballspeed/'+f).read().split('\n')[n-1].strip()[:110]
    except Exception: t=''
    print("%8.2f %s:%d %s"%(v/1e6,f.split('/')[-1],n,t))
