import re,subprocess,collections
fs=subprocess.check_output("git ls-files | grep -E '\\.(h|cpp|inc|c|txt|md|py|cmake)$'",shell=True,text=True).split()
cnt=collections.Counter(); cntNT=collections.Counter(); inc={}
for f in fs:
    s=open(f,errors='replace').read()
    t=re.findall(r'[A-Za-z_]\w{3,}',re.sub(r'//.*','',s))
    cnt.update(t)
    if not re.match('(tests|benchmarks|examples)/',f): cntNT.update(t)
    inc[f]=s
for f in fs:
    if not f.startswith('qdVerifierCore') or f.endswith('txt'): continue
    s=re.sub(r'//.*','',inc[f])
    for n in sorted(set(re.findall(r'\b(\w{4,})\s*\(',s)) | set(re.findall(r'\b(\w{4,})\s*(?:;|=|\{)',s))):
        d=len(re.findall(r'\b%s\b'%n,s))
        if f.endswith('.h') and cntNT[n]<=1: print('1',f,n,cnt[n])
        elif f.endswith('.h') and cntNT[n]==2:
            c=f[:-2]+'.cpp'
            if c in inc and re.search(r'::%s\b'%n,inc[c]): print('2',f,n,cnt[n])
            elif c in inc and re.search(r'^\S.*\b%s\('%n,inc[c],re.M): print('2b',f,n,cnt[n])
        elif f.endswith('.cpp') and cntNT[n]==1: print('c',f,n,cnt[n])
