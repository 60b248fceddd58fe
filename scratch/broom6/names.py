# Names of functions that stand in the library only where they are declared and defined, with their uses in tests.
import re,subprocess,collections
fs=subprocess.check_output("git ls-files | grep -E '\\.(h|cpp|inc|c)$'",shell=True,text=True).split()
lib=collections.Counter(); tst=collections.Counter(); where=collections.defaultdict(set); src={}
for f in fs:
    s=open(f,errors='replace').read()
    s=re.sub(r'//.*','',s); s=re.sub(r'/\*.*?\*/','',s,flags=re.S)
    src[f]=s
    t=re.findall(r'[A-Za-z_]\w{2,}',s)
    (tst if re.match('(tests|benchmarks|examples)/',f) else lib).update(t)
    if not re.match('(tests|benchmarks|examples)/',f):
        for n in set(t): where[n].add(f)
for f in fs:
    if re.match('(tests|benchmarks|examples)/',f): continue
    s=src[f]
    for n in sorted(set(re.findall(r'\b(\w{3,})\s*\(',s))):
        if lib[n]==1: print('1',f,n,tst[n])
        elif f.endswith('.h') and lib[n]==2 and len(where[n])<=2:
            o=[g for g in where[n] if g!=f]
            g=o[0] if o else f
            if re.search(r'(::|^[\w:<>\*& ]+ )~?%s\s*\('%n,src[g],re.M): print('2',f,n,tst[n])
