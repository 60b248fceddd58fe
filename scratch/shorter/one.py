import re,subprocess,collections,glob,os
os.chdir('/work/shorter')
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc|c|txt|cmake|py|sh)$'",shell=True,capture_output=True,text=True).stdout.split()
use=collections.defaultdict(set)
for f in fs:
    if not f.endswith(('.h','.cpp','.inc')): continue
    for h in re.findall(r'#include "([^"]+)"',open(f,encoding='utf-8').read()): use[h].add(f)
spec=collections.Counter()
for s in glob.glob('/work/shared/names*.md'): spec.update(re.findall(r'\w+',open(s,encoding='utf-8').read()))
n=lambda f: len(open(f,encoding='utf-8').read().split('\n'))-1
for h in sorted(use):
    if not os.path.exists(h) or not h.endswith('.h') or re.match('tests|benchmarks|examples',h): continue
    own=h[:-2]+'.cpp'
    u={x for x in use[h] if x!=own}
    if len(u)!=1: continue
    x=next(iter(u))
    if x.startswith(('tests','benchmarks','examples')) : continue
    b=os.path.basename(h)[:-2]
    if 'triangulation' in h or 'rendering' in h: continue
    print(spec[b],n(h),n(own) if os.path.exists(own) else 0,n(x),h,'->',x)
