import re,subprocess,os,collections
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$' | grep -vE '^(tests|benchmarks|examples)/|triangulation/|rendering/'",shell=True,capture_output=True,text=True).stdout.split()
T={f:re.sub(r'//.*','',open(f,encoding='utf-8').read()) for f in fs}
inc={f:re.findall(r'#include "([^"]+)"',t) for f,t in T.items()}
def defs(t): return set(re.findall(r'\b(?:class|struct|enum class|enum)\s+(?:QD_API\s+)?(\w+)(?:\s+final)?\s*(?::[^;{]*)?\s*\{',t))
def fwds(t): return set(re.findall(r'^\s*(?:template <[^>]*>\s*)?(?:class|struct)\s+(\w+);',t,re.M))
a=b=c=0
for f,t in T.items():
    for w in fwds(t):
        n=len(re.findall(r'\b%s\b'%w,t))
        if 'Declarations' in f: continue
        if n==1: a+=1; print('UNUSEDFWD',f,w)
        else:
            for h in inc[f]:
                if h in T and w in defs(T[h]): b+=1; print('DEFINED',f,w,h); break
                if h in T and w in fwds(T[h]): c+=1; print('DECLARED',f,w,h); break
    for w in re.findall(r'^\s*using (\w+) =',t,re.M):
        if len(re.findall(r'\b%s\b'%w,t))==1 and f.endswith('.cpp'): print('ALIAS',f,w)
    for w in re.findall(r'^\s*using [\w:<>]+::(\w+);',t,re.M):
        if len(re.findall(r'\b%s\b'%w,t))==1 and f.endswith('.cpp'): print('USING',f,w)
print(a,b,c)
