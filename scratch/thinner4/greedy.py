import sys; sys.argv=['x']
import io,contextlib,collections
src=open('/tmp/t4/usedecl.py').read()
g={}
with contextlib.redirect_stdout(io.StringIO()): exec(src,g)
S,D,T,reach,fwds,fs=g['S'],g['D'],g['T'],g['reach'],g['fwds'],g['fs']
users=collections.defaultdict(list)
for f in fs:
    if f in D or f.startswith(('tests','examples')) or '/triangulation/' in f or '/rendering/' in f: continue
    r=reach(f)
    for ns,n,a,b in fwds(T[f]):
        for d in D:
            if d in r and any(x[0]==ns for x in D[d]): users[(d,ns,n)].append(f)
for k,v in sorted(users.items(),key=lambda x:-len(x[1])):
    if len(v)>1: print(len(v),k,v)
