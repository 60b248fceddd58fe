import subprocess,glob,collections,os
objs=[o for o in glob.glob('CMakeFiles/**/*.o',recursive=True) if '/tests/' not in o and '_tests.dir' not in o and 'benchmark' not in o]
defined={} ; refs=collections.Counter()
from concurrent.futures import ThreadPoolExecutor
def one(o):
    s=subprocess.run(['readelf','-sW',o],capture_output=True,text=True).stdout
    r=subprocess.run(['readelf','-rW',o],capture_output=True,text=True).stdout
    d=[];u=set()
    for l in s.split('\n'):
        p=l.split()
        if len(p)>=8 and p[3]=='FUNC' and p[4]=='GLOBAL' and p[6]!='UND': d.append((p[7],p[5],int(p[2],0) if p[2].startswith('0x') else int(p[2])))
    for l in r.split('\n'):
        p=l.split()
        if len(p)>=5 and p[2].startswith('R_X86'): u.add(p[4])
    return o,d,u
with ThreadPoolExecutor(8) as ex:
    for o,d,u in ex.map(one,objs):
        for n,v,sz in d: defined[n]=(o,v,sz)
        for n in u: refs[n]+=1
dead=[(n,o,v,sz) for n,(o,v,sz) in defined.items() if refs[n]==0 and v=='HIDDEN']
names=subprocess.run(['c++filt'],input='\n'.join(n for n,*_ in dead),capture_output=True,text=True).stdout.split('\n')
print(len(objs),len(defined),len(dead))
for nm,(n,o,v,sz) in sorted(zip(names,dead),key=lambda x:x[1][1]): print(sz,o.split('.dir/')[1],nm[:200])
