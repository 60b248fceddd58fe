# tears.py FILE [LEAST]: vertices whose shown normals differ, with the triangles around
import re,sys,math
from collections import defaultdict
least=float(sys.argv[2]) if len(sys.argv)>2 else 8
tri=[];at=defaultdict(list);cur=None
for l in open(sys.argv[1]):
    if l.startswith('T') and 'kind' in l:
        m=re.findall(r'-?\d+\.\d+',l); cur=dict(n=list(map(float,m[:3])),f=list(map(float,m[3:6])),v=[]); tri.append(cur)
    elif l.startswith('    v') and cur is not None:
        m=re.findall(r'-?\d+\.\d+',l); p=tuple(map(float,m[:3])); fl=int(re.search(r'fillet (\d)',l).group(1))
        cur['v'].append(p); at[p].append((cur,list(map(float,m[3:6])),fl,list(map(float,m[6:9]))))
dot=lambda a,b:max(-1,min(1,sum(x*y for x,y in zip(a,b))))
bad=[]
for p,l in at.items():
    w=min(dot(a[3],b[3]) for a in l for b in l)
    if w<math.cos(math.radians(least)): bad.append((math.degrees(math.acos(w)),p))
bad.sort(reverse=True)
print(len(at),'vertices',len(bad),'torn')
for a,p in bad[:int(sys.argv[3]) if len(sys.argv)>3 else 6]:
    print('%.1f at'%a,p)
    for t,rough,fl,s in at[p]:
        print('   n (%5.2f %5.2f %5.2f) face (%5.2f %5.2f %5.2f) fillet %d rough (%5.2f %5.2f %5.2f) shown (%5.2f %5.2f %5.2f)'%(*t['n'],*t['f'],fl,*rough,*s), [tuple(round(a-b,2) for a,b in zip(q,p)) for q in t['v'] if q!=p])
