import re,subprocess,collections
files=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(cpp|h|inc)$',f)]
prod=[f for f in files if not f.startswith(('tests/','benchmarks/','examples/'))]
txt={f:re.sub(r'//[^\n]*','',open(f,errors='replace').read()) for f in files}
occ=collections.defaultdict(list)
w=re.compile(r'(::|\.|->|~)?\b([A-Za-z_]\w+)\b(\s*\()?')
for f in prod:
    for m in w.finditer(txt[f]): occ[m[2]].append((f,m[1],bool(m[3]),m.start()))
tests=collections.Counter()
for f in files:
    if f not in prod: tests.update(re.findall(r'\b[A-Za-z_]\w+\b',txt[f]))
for n,o in sorted(occ.items()):
    if n.startswith('QD') or len(o)>2 or not all(x[2] for x in o): continue
    if len(o)==2 and any(x[0].endswith('.h') for x in o) and any(x[1]=='::' and x[0].endswith('.cpp') for x in o):
        # definition? line begins with type ... Class::name(
        f,_,_,p=[x for x in o if x[1]=='::' and x[0].endswith('.cpp')][0]
        line=txt[f][txt[f].rfind('\n',0,p)+1:txt[f].find('\n',p)]
        if not line.startswith(' '): print('unused',tests[n],n,o[0][0],o[1][0])
    if len(o)==1 and o[0][0].endswith('.h') and '{' in txt[o[0][0]][o[0][3]:o[0][3]+200]: print('inline1',tests[n],n,o[0][0])
