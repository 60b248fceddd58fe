import re,subprocess,collections
fs=[f for f in subprocess.run(['git','ls-files','*.h','*.cpp'],capture_output=True,text=True).stdout.split() if not f.startswith(('tests','benchmarks','examples')) and '/triangulation/' not in f and '/rendering/' not in f]
pat=re.compile(r'([\w:<>]+)\(([^;{}()]*)\)\s*(?:const)?\s*(?:override)?\s*\{\s*(?:return )?([\w.\->:*]*?)\b(\w+)(?:<\w+>)?\(([^;{}()]*)\);\s*\}')
alltext=subprocess.run(['git','grep','-how','[A-Za-z_][A-Za-z0-9_]*','--','*.h','*.cpp','*.inc'],capture_output=True,text=True).stdout.split()
cnt=collections.Counter(alltext)
for f in fs:
    t=open(f,errors='replace').read()
    for m in pat.finditer(t):
        ps=[re.findall(r'\w+',re.sub(r'=.*','',p))[-1] for p in m[2].split(',') if re.findall(r'\w+',p)]
        args=[a.strip() for a in m[5].split(',') if a.strip()]
        if ps==args and m[1]!=m[4]:
            n=m[1].split('::')[-1]
            print(cnt[n],f,m[1],'->',m[3]+m[4],args)
