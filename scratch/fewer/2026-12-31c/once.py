import re,subprocess,collections,sys
fs=[f for f in subprocess.run(['git','ls-files','*.h','*.cpp'],capture_output=True,text=True).stdout.split() if not f.startswith(('tests/','benchmarks/','examples/'))]
strip=lambda s: re.sub(r'//[^\n]*','',s)
raw={f:strip(open(f,errors='replace').read()) for f in fs}
cnt=collections.Counter()
for s in raw.values(): cnt.update(re.findall(r'\w+',s))
for f,s in raw.items():
    if not re.search(sys.argv[1],f): continue
    for m in re.finditer(r'^\s+[\w:<>&*, ]+?[ &*](\w+)\(([^()]*)\)\s*(?:const)?\s*\n?\s*\{\s*return ([^;]*);\s*\}',s,re.M):
        if cnt[m[1]]<=2: print(f.split('src/')[-1],m[1],cnt[m[1]],'|',' '.join(m[3].split())[:90])
