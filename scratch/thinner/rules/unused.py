import re,subprocess,collections
files=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(cpp|h|inc)$',f)]
prod=[f for f in files if not f.startswith(('tests/','benchmarks/','examples/'))]
word=re.compile(r'\b[A-Za-z_]\w+\b')
def strip(s): return re.sub(r'//[^\n]*','',s)
c=collections.Counter(); t=collections.Counter(); where=collections.defaultdict(set)
texts={}
for f in files:
    s=strip(open(f,errors='replace').read())
    texts[f]=s
    w=collections.Counter(word.findall(s))
    if f in prod:
        c.update(w)
        for k in w: where[k].add(f)
    else: t.update(w)
decl=re.compile(r'\b([A-Z]\w+|m_\w+|k[A-Z]\w+)\s*[\(=;{]')
for f in prod:
    if f.startswith(('api/','geometry2d','foundation','cadio','qdverifiermath','tools/','meshes','qdVerifierGeom','qdVerifierUtil/src/interface')): pass
    for m in set(re.findall(r'\b([A-Za-z_]\w+)\b',texts[f])):
        n=c[m]
        if len(where[m])<=2 and n<=2 and re.search(r'\b'+m+r'\s*\(',texts[f]) and f.endswith('.h'):
            print(n,t[m],f,m)
