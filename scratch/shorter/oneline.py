import re,subprocess
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp)$' | grep -vE '^(tests|benchmarks|examples)/|triangulation/|rendering/'",shell=True,capture_output=True,text=True).stdout.split()
alltext={f:re.sub(r'//.*','',open(f,encoding='utf-8').read()) for f in fs}
import collections
cnt=collections.Counter()
for t in alltext.values(): cnt.update(re.findall(r'\w+',t))
n=0
for f in fs:
    if not f.endswith('.cpp'): continue
    L=open(f,encoding='utf-8').read().split('\n')
    for i in range(len(L)-3):
        if L[i+1]=='{' and L[i+3]=='}' and L[i] and not L[i].startswith((' ','namespace','struct','class','enum','#')):
            m=re.search(r'([\w:~]+)\(',L[i])
            if not m: continue
            w=m.group(1).split('::')[-1]
            k=len(re.findall(r'\b%s\b'%re.escape(w),alltext[f]))
            if '::' in m.group(1): continue
            if k==2 and cnt[w]==2:
                n+=1; doc=L[i-1].strip() if L[i-1].startswith('///') else ''
                use=[x.strip() for j,x in enumerate(L) if re.search(r'\b%s\b'%w,x) and j!=i][:1]
                print(f"{f.replace('qdVerifierCore/','')}:{i+1} {L[i][:90]} | {L[i+2].strip()[:110]} | {(use or [''])[0][:100]} {'DOC' if doc else ''}")
print(n)
