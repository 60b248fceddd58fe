import re,subprocess,os,glob,collections
root='/work/broom/'
files=subprocess.run(['git','ls-files'],cwd=root,capture_output=True,text=True).stdout.split()
files=[f for f in files if re.search(r'\.(h|cpp|inc|c)$',f)]
prod=[f for f in files if not re.match(r'(tests|benchmarks|examples)/',f)]
inc=collections.defaultdict(set)
txt={}
for f in prod:
    t=open(root+f,errors='replace').read(); txt[f]=t
    for m in re.finditer(r'#include "([^"]+)"',t): inc[m[1].split('/')[-1]].add(f)
spec=''.join(open(p,errors='replace').read() for p in glob.glob('/work/shared/spec/*') if os.path.isfile(p))
fl=''.join(open(p,errors='replace').read() for p in glob.glob('/work/shared/faults/**/*',recursive=True) if os.path.isfile(p))
words=set(re.findall(r'\w+',spec)); fw=set(re.findall(r'\w+',fl))
# live: reachable from api/ , diagnostics etc. via include graph plus header->cpp
name2=collections.defaultdict(list)
for f in prod: name2[os.path.basename(f)].append(f)
def stem(f): return os.path.splitext(f)[0]
cpps=collections.defaultdict(list)
for f in prod:
    if f.endswith('.cpp'):
        h=stem(f)+'.h'
        if h in txt: cpps[h].append(f)
        else:
            # belongs to headers first included
            m=re.search(r'#include "([^"]+)"',txt[f])
            if m:
                for x in name2[os.path.basename(m[1])]: cpps[x].append(f)
seen=set(); todo=[f for f in prod if f.startswith('api/')]
while todo:
    f=todo.pop()
    if f in seen: continue
    seen.add(f)
    todo+=cpps[f]
    for m in re.finditer(r'#include "([^"]+)"',txt[f]): todo+=name2[os.path.basename(m[1])]
tot=0
for f in prod:
    if f not in seen:
        n=txt[f].count('\n'); tot+=n
        b=os.path.basename(stem(f))
        print(n,f,'S' if b in words else '-','F' if b+'.h' in fl else '-')
print(tot)
