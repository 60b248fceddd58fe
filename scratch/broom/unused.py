import re,subprocess,collections,glob,sys
root='/work/broom/'
files=subprocess.run(['git','ls-files'],cwd=root,capture_output=True,text=True).stdout.split()
files=[f for f in files if re.search(r'\.(h|cpp|inc|c|in|py|sh)$',f)]
tok=re.compile(r'[A-Za-z_]\w*')
src=collections.Counter();tests=collections.Counter();where=collections.defaultdict(set)
decl=collections.defaultdict(list)
fn=re.compile(r'([A-Za-z_]\w*)\s*\(')
def strip(t):
    t=re.sub(r'//[^\n]*','',t); t=re.sub(r'/\*.*?\*/',lambda m:'\n'*m[0].count('\n'),t,flags=re.S); return t
for f in files:
    t=strip(open(root+f,errors='replace').read())
    istest=re.match(r'(tests|benchmarks|examples)/',f)
    for w in tok.findall(t):
        (tests if istest else src)[w]+=1
        if not istest: where[w].add(f)
    if not istest:
        for i,l in enumerate(t.split('\n')):
            for m in fn.finditer(l): decl[m[1]].append((f,i+1,l.strip()))
spec=set()
for p in glob.glob('/work/shared/spec/*')+glob.glob('/work/shared/faults/**/*',recursive=True):
    try: spec|=set(tok.findall(open(p,errors='replace').read()))
    except Exception: pass
mode=sys.argv[1]
for w in sorted(decl):
    n=src[w]; fs=where[w]
    ndef=len(decl[w])
    hdr=[d for d in decl[w] if d[0].endswith('.h')]
    c=[d for d in decl[w] if '::'+w in d[2] or '::~'+w in d[2]]
    # appears only as declaration + definition
    if n<=1+(1 if c else 0) or (n==2 and len(hdr)==1 and len(fs)==2 and c):
        tag=('T' if tests[w] else '-')+('S' if w in spec else '-')
        print(tag,w,decl[w][0][0]+':'+str(decl[w][0][1]),decl[w][0][2][:100])
