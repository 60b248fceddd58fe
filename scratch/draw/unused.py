import re,subprocess,collections,glob
files=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc|c)$',f)]
core=[f for f in files if not re.match(r'(tests|benchmarks|examples)/',f)]
strip=lambda s: re.sub(r'//.*','',re.sub(r'/\*.*?\*/','',s,flags=re.S))
cnt=collections.Counter(); where=collections.defaultdict(set); tests=collections.Counter()
for f in files:
    words=collections.Counter(re.findall(r'[A-Za-z_]\w+',strip(open(f,errors='replace').read())))
    if f in core:
        for w,c in words.items(): cnt[w]+=c; where[w].add(f)
    else:
        for w,c in words.items(): tests[w]+=c
spec=set()
for f in glob.glob('/work/shared/spec/*.md'): spec|=set(re.findall(r'[A-Za-z_]\w+',open(f,errors='replace').read()))
decl={}
for f in core:
    if f.endswith('.h'):
        s=strip(open(f).read())
        for m in re.finditer(r'(~?\b[A-Z]\w+)\s*\(',s): decl.setdefault(m[1],f)
        for m in re.finditer(r'\b(k[A-Z]\w+|m_\w+)\b',s): decl.setdefault(m[1],f)
for w,f in sorted(decl.items(),key=lambda x:x[1]):
    if w in spec: continue
    d=cnt[w]; hasdef=any(x.endswith('.cpp') for x in where[w])
    if d==1 or (d==2 and len(where[w])==2 and any(re.search(r'::'+w+r'\s*\(',open(x).read()) for x in where[w] if x.endswith('.cpp'))):
        print(f,w,d,'tests' if tests[w] else '')
