import re,subprocess,collections
fs=[f for f in subprocess.run(['git','ls-files','*.h','*.cpp'],capture_output=True,text=True).stdout.split() if not f.startswith(('tests','benchmarks','examples')) and '/triangulation/' not in f and '/rendering/' not in f]
# functions whose whole body is one call of a function with the same name
pat=re.compile(r'(\w+)\(([^;{}]*)\)\s*(?:const)?\s*(?:override)?\s*\{\s*(?:return )?([\w.\->()&:*]*?)\b(\w+)\(([^;{}]*)\);\s*\}')
c=collections.defaultdict(list)
for f in fs:
    t=open(f,errors='replace').read()
    for m in pat.finditer(t):
        if m[1]==m[4]: c[f].append(m[1]+'  ->  '+m[3])
for f,l in sorted(c.items(),key=lambda x:-len(x[1])):
    print(len(l),f,'; '.join(l[:6]))
