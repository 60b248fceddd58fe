# Headers that nothing of the library includes but their own source (and others of this list): with their lines, tests, and whether a Part names them.
import re,subprocess,os
fs=[f for f in subprocess.check_output(['git','ls-files'],text=True).split() if re.search(r'\.(h|cpp|inc)$',f)]
isT=lambda f: re.match('(tests|benchmarks|examples)/',f)
inc={f:set(re.findall(r'^#include "([^"]+)"',open(f,errors='replace').read(),re.M)) for f in fs}
spec=open('/tmp/broom.spec',errors='replace').read()
un=set()
while True:
    new=set()
    for h in fs:
        if not h.endswith('.h') or isT(h) or h in un: continue
        own=h[:-2]+'.cpp'
        us=[f for f in fs if h in inc[f] and not isT(f) and f!=own and f not in un and not (f.endswith('.cpp') and f[:-4]+'.h' in un)]
        if not us: new.add(h)
    if not new: break
    un|=new
tot=0
for h in sorted(un):
    n=sum(1 for _ in open(h)); c=h[:-2]+'.cpp'
    if os.path.exists(c): n+=sum(1 for _ in open(c))
    b=os.path.basename(h)[:-2]
    print(n,h,'tests',sum(h in inc[f] for f in fs if isT(f)),'spec',len(re.findall(r'\b%s\b'%re.escape(b),spec)))
    tot+=n
print(tot)
