# functions and constants of the engine (and all else) that only their declaration, definition or tests name
import re,subprocess,collections,sys
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc|c)$',f)]
prod=[f for f in fs if not f.startswith(('tests/','benchmarks/','examples/'))]
strip=lambda s: re.sub(r'//[^\n]*','',s)
raw={f:strip(open(f,errors='replace').read()) for f in prod}
cnt=collections.Counter(); where=collections.defaultdict(set)
for f,s in raw.items():
    for w in re.findall(r'\w+',s): cnt[w]+=1; where[w].add(f)
spec=subprocess.run('cat /work/shared/texts/*',shell=True,capture_output=True,text=True,errors='replace').stdout
words=set(re.findall(r'\w+',spec))
pat=sys.argv[1] if len(sys.argv)>1 else 'qdVerifierCore'
for f,s in raw.items():
    if pat not in f: continue
    for m in re.finditer(r'\b([A-Za-z_]\w+)\s*\(|\b(k[A-Z]\w+|m_\w+)\b',s):
        w=m[1] or m[2]
        if w in words: continue
        if cnt[w]==1 or (cnt[w]==2 and m[1] and re.search(r'\b\w+::%s\s*\('%w,' '.join(raw[g] for g in where[w] if g.endswith('.cpp')))):
            print(f,w,cnt[w]); cnt[w]=99
