import re,subprocess,collections
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$'",shell=True,capture_output=True,text=True).stdout.split()
txt={f:open(f,errors='replace').read() for f in fs}
prod=[f for f in fs if not re.match(r'(tests|benchmarks|examples)/',f)]
names={}
for f in prod:
    if 'src/triangulation' in f or 'src/rendering' in f: continue
    for m in re.finditer(r'template <((?:class|typename|std::|int|bool|double|float|auto)[^\n]*)>\n(?:requires[^\n]*\n)?\s*(class|struct)( QD_API)?( \[\[\w+\]\])? (\w+)',txt[f]):
        names.setdefault(m.group(5),(f,m.group(1),txt[f][:m.start()].count('\n')+1))
allt='\n'.join(re.sub(r'//[^\n]*','',t) for t in txt.values())
for n,(f,p,l) in sorted(names.items(),key=lambda x:x[1]):
    c=collections.Counter()
    for m in re.finditer(r'\b'+n+r'<',allt):
        i=m.end();d=1
        while d and i<len(allt):
            d+= {'<':1,'>':-1}.get(allt[i],0); i+=1
        c[re.sub(r'\s+',' ',allt[m.end():i-1])]+=1
    conc=[k for k in c if not re.search(r'^(T|U|Kind|class .*|T, .*|TPoint.*)$',k)]
    if len(conc)<=1: print(f,l,n,'<'+p+'>',dict(c))
