import re,subprocess
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,capture_output=True,text=True).stdout.split()
n=0;tot=0;lines=0
for f in fs:
    L=open(f,encoding='utf-8').read().split('\n')
    i=0
    while i<len(L):
        if L[i]=='namespace' and i+1<len(L) and L[i+1]=='{':
            j=i+2
            while not L[j].startswith('}') or L[j] in('};',): j+=1
            body=L[i+2:j]
            tot+=1
            # statements
            txt='\n'.join(re.sub(r'//.*','',b) for b in body)
            st=[s.strip() for s in re.split(r';',txt) if s.strip()]
            if all(re.match(r'(constexpr|using (?!namespace)|const |class \w+$|struct \w+$)',s) for s in st) and '{\n' not in txt:
                n+=1; print(f"{f}:{i+1} {len(body)} | {' | '.join(x.strip() for x in body)[:160]}")
            i=j
        i+=1
print(n,tot)
