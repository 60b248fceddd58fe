import subprocess,re,collections,os,sys
fs=subprocess.check_output("git ls-files",shell=True,text=True).split()
src=[f for f in fs if re.search(r'\.(h|cpp|inc)$',f)]
inc={f:set(re.findall(r'#include "([^"]+)"',open(f,errors='replace').read())) for f in src if os.path.exists(f)}
rev=collections.defaultdict(set)
for f,s in inc.items():
    for i in s: rev[i].add(f)
def tus(h):
    if not h.endswith(('.h','.inc')): return {h}
    seen={h};st=[h];n=set()
    while st:
        x=st.pop()
        for y in rev[x]:
            if y in seen: continue
            seen.add(y)
            if y.endswith('.cpp'): n.add(y)
            else: st.append(y)
    return n
base=subprocess.check_output("git merge-base main HEAD",shell=True,text=True).strip()
num={}
for l in subprocess.check_output(f"git diff --no-renames --numstat {base} HEAD",shell=True,text=True).splitlines():
    a,b,f=l.split('\t'); num[f]=int(b)-int(a)
# pair cpp and h
unit=collections.defaultdict(list)
for f in num:
    if f.endswith('Declarations.h') and num[f]<0: continue
    unit[re.sub(r'\.(h|cpp)$','',f)].append(f)
G={u:sum(num[f] for f in v) for u,v in unit.items()}
T={u:set().union(*[tus(f) for f in v if os.path.exists(f)]) if v else set() for u,v in unit.items()}
U=set(); left=dict(G); won=0; order=[]
while left:
    u=max(left,key=lambda u:left[u]/(len(T[u]-U)+.3))
    won+=left.pop(u); U|=T[u]; order.append((len(U),won,u))
if __name__=='__main__':
    for i,(n,w,u) in enumerate(order):
        if i%6==0 or n!=order[i-1][0]: print(n,w,u)
