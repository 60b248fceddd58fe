import re,subprocess,collections,os
files=[f for f in subprocess.check_output("git ls-files",shell=True,text=True).split() if re.search(r'\.(h|cpp|inc|c)$',f)]
users=collections.defaultdict(set)
for f in files:
    try: t=open(f,errors='replace').read()
    except: continue
    for m in re.findall(r'#include "([^"]+)"',t): users[m].add(f)
faults=subprocess.run("cat $(find /work/shared/faults -name '*.cpp' -o -name '*.h' | head -3000) 2>/dev/null | grep -ho '#include \"[^\"]*\"' | sort -u",shell=True,text=True,capture_output=True).stdout
mine=('foundation','qdverifiermath','qdVerifierGeom','geometry2d','meshes','tools','settings','cadio','qdVerifierUtil','diagnostics','api','platform')
rows=[]
for h in files:
    if not h.endswith('.h') or h.split('/')[0] not in mine: continue
    own=h[:-2]+'.cpp'
    u=users[h]-{own}
    t={x for x in u if x.startswith(('tests/','benchmarks/','examples/'))}
    p=u-t
    if len(p)<=1:
        n=open(h).read().count('\n'); m=open(own).read().count('\n') if own in files else 0
        rows.append((len(t),n+m,h,m,sorted(p),'"%s"'%h in faults))
for r in sorted(rows): print(*r)
