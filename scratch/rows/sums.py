import sys,collections
s=collections.defaultdict(float); e=collections.defaultdict(float); g=collections.defaultdict(int)
for l in open(sys.argv[1]):
    f=l.split(); k=(int(f[0]),float(f[2])); s[k]+=float(f[6])/3; e[f[0]]+=float(f[-1]); g[f[0]]+=int(f[8])
T=sorted({k[1] for k in s})
print("angle: missing % at straying",T)
for a in sorted({k[0] for k in s}): print(a,' '.join('%6.1f'%s[a,t] for t in T),'  gaps',g[str(a)],'elsewhere',e[str(a)])
