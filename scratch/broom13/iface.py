import re,subprocess
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$'",shell=True,capture_output=True,text=True).stdout.split()
T={f:re.sub(r'//[^\n]*','',open(f,errors='replace').read()) for f in fs}
allt='\n'.join(T.values())
prod='\n'.join(t for f,t in T.items() if not re.match('(tests|benchmarks|examples)/',f))
res=[]
for f,t in T.items():
    if re.match('(tests|benchmarks|examples)/',f): continue
    for m in re.finditer(r'^( *)(class|struct)( QD_API)? (\w+)( final)?([^;{]*)\{\n(.*?)^\1\};',t,re.M|re.S):
        b=m.group(7)
        n=len(re.findall(r'\) (?:const )?(?:noexcept )?= 0;',b))
        v=len(re.findall(r'\bvirtual\b',b))
        if not v: continue
        c=m.group(4)
        d=re.findall(r'(?:class|struct)(?: QD_API)?(?: \w+)?(?: final)?\s*:[^;{]*\b'+c+r'\b(?!\s*::)',allt)
        dp=re.findall(r'(?:class|struct)(?: QD_API)?(?: \w+)?(?: final)?\s*:[^;{]*\b'+c+r'\b(?!\s*::)',prod)
        res.append((len(dp),len(d)-len(dp),n,v,c,f))
for r in sorted(res):
    if r[0]<=1: print(*r)
