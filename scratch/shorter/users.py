import re,subprocess,os,collections
fs=subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split()
fs=[f for f in fs if re.search(r'\.(h|cpp|inc)$',f)]
src={f:open(f,encoding='utf-8',errors='replace').read() for f in fs}
inc=collections.defaultdict(set)
hd=[f for f in fs if f.endswith('.h')]
for f in fs:
    for m in re.findall(r'#include [<"]([^">]+)[">]',src[f]):
        inc[os.path.basename(m)].add((f,m))
def users(h):
    u=set()
    for f,m in inc[os.path.basename(h)]:
        if h.endswith('/'+m) or h==m: u.add(f)
    return u
rows=[]
for h in hd:
    if re.match(r'(tests|benchmarks|examples)/',h): continue
    u=users(h)
    own=h[:-2]+'.cpp'
    o=[f for f in u if f!=own]
    t=[f for f in o if f.startswith('tests/') or f.startswith('bench')]
    p=[f for f in o if f not in t]
    if len(p)<=1:
        n=len(src[h].splitlines()); c=len(src[own].splitlines()) if own in src else 0
        rows.append((len(t),n,c,h,p))
for r in sorted(rows): print(*r)
