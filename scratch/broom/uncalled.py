# Names of functions (and types, constants) of the tree that are declared but used nowhere in it.
# prints: T if tests name it, S if the spec names it, F if faults name it
import re,subprocess,collections,glob,sys
root=sys.argv[1] if len(sys.argv)>1 else '/work/broom/'
files=subprocess.run(['git','ls-files'],cwd=root,capture_output=True,text=True).stdout.split()
files=[f for f in files if re.search(r'\.(h|cpp|inc|c|in)$',f)]
def strip(t):
    t=re.sub(r'"(\\.|[^"\\\n])*"','""',t)
    t=re.sub(r'//[^\n]*','',t); return re.sub(r'/\*.*?\*/',lambda m:'\n'*m[0].count('\n'),t,flags=re.S)
tok=re.compile(r'[A-Za-z_]\w*')
uses=collections.Counter();decls=collections.defaultdict(list);tests=collections.Counter()
kw={'return','else','throw','case','co_return','new','delete','not','and','or','operator','typename','if'}
for f in files:
    t=strip(open(f'{root}/{f}',errors='replace').read())
    if re.match(r'(tests|benchmarks|examples)/',f):
        tests.update(tok.findall(t)); continue
    for i,l in enumerate(t.split('\n')):
        for m in tok.finditer(l):
            w=m[0]; pre=l[:m.start()]; post=l[m.end():]
            isdecl=False
            if re.match(r'\s*\(',post):
                p=pre.rstrip()
                last=re.search(r'([A-Za-z_]\w*)$',p)
                if last and p!=pre and last[1] not in kw: isdecl=True
                elif re.search(r'[\w>][&*>]?[&*]?$',p) and pre.endswith(' ') and not re.search(r'(&&|\|\|| [*&<>-]+)$',p) and not last: isdecl=True
                elif re.match(r'[A-Za-z].*\w(<\w+>)?::$',pre) : isdecl=True
            if isdecl: decls[w].append((f,i+1,l.strip()))
            else: uses[w]+=1
def words(g):
    s=set()
    for p in glob.glob(g,recursive=True):
        try: s|=set(tok.findall(open(p,errors='replace').read()))
        except Exception: pass
    return s
spec=words('/work/shared/spec/*'); faults=words('/work/shared/faults/**/*')
for w in sorted(decls,key=lambda w:decls[w][0]):
    if uses[w]==0 and not re.match('(gl|gz|BZ2)',w):
        tag=('T' if tests[w] else '-')+('S' if w in spec else '-')+('F' if w in faults else '-')
        print(tag,w,*(f'{d[0]}:{d[1]}' for d in decls[w]),decls[w][0][2][:90])
