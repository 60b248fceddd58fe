import re,subprocess,collections
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,capture_output=True,text=True).stdout.split()
spec=set()
import glob
for s in glob.glob('/work/shared/names*.md'): spec|=set(re.findall(r'\w+',open(s,encoding='utf-8').read()))
cnt=collections.Counter(); where=collections.defaultdict(list)
for f in fs:
    t=open(f,encoding='utf-8').read()
    t=re.sub(r'//.*','',t)
    t=re.sub(r'"(\\.|[^"\\\n])*"','""',t)
    ws=re.findall(r'[A-Za-z_]\w*',t)
    for w,c in collections.Counter(ws).items():
        cnt[w]+=c; where[w].append(f)
import sys
for w,c in sorted(cnt.items(),key=lambda x:where[x[0]][0]):
    if w in spec: continue
    fsw=where[w]
    if c==1 or (c==2 and len(fsw)==2 and fsw[0].rsplit('.',1)[0]==fsw[1].rsplit('.',1)[0]):
        print(c,w,fsw[0])
