import re,subprocess,os,sys
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc)$',f) and not f.startswith(('tests/','benchmarks/','examples/'))]
S=set(fs)
inc={f:[i for i in re.findall(r'#include "([^"]+)"',open(f,errors='replace').read()) if i in S] for f in fs}
seen=set(); todo=[f for f in fs if f.startswith('api/')]
while todo:
    f=todo.pop()
    if f in seen: continue
    seen.add(f)
    todo+=inc[f]
    if f.endswith('.h') and f[:-2]+'.cpp' in S: todo.append(f[:-2]+'.cpp')
    # sources of the same class in other files: those that include this header first
    if f.endswith('.h'):
        for g in fs:
            if g.endswith('.cpp') and inc[g] and inc[g][0]==f: todo.append(g)
spec=subprocess.run('cat /work/shared/texts/*',shell=True,capture_output=True,text=True,errors='replace').stdout
words=set(re.findall(r'\w+',spec))
tot=0
for f in sorted(S-seen):
    s=open(f,errors='replace').read(); n=s.count('\n')
    cls=re.findall(r'^(?:class|struct|enum class)\s+(?:QD_API\s+)?(\w+)(?!.*;)',s,re.M)
    base=os.path.basename(f).rsplit('.',1)[0]
    tot+=n
    print(n,f,'NAMED' if base in words else '-----',[c for c in cls if c in words][:4],[c for c in cls if c not in words][:4])
print(tot)
