# Headers whose forward declarations a Declarations.h makes as well: lines that including it would save. `apply` does it.
import re,subprocess,sys,collections
apply='apply' in sys.argv
fs=subprocess.run(['git','ls-files','*.h'],capture_output=True,text=True).stdout.split()
S=set(fs); T={f:open(f,errors='replace').read() for f in fs}
inc={f:[i for i in re.findall(r'^#include "([^"]+)"',T[f],re.M) if i in S] for f in fs}
def reach(f):
    seen=set(); st=[f]
    while st:
        for i in inc[st.pop()]:
            if i not in seen: seen.add(i); st.append(i)
    return seen
FWD=re.compile(r'(?:template <[^>]*>\n)?(?:class|struct|enum class) (\w+)(?: : [\w:]+)?;\n')
def fwds(t):
    """(namespace, name, start, end) at namespace scope"""
    out=[]; ns=['']; pos=0
    for m in re.finditer(r'^namespace ([\w:]+)\n\{\n|^\} // namespace[^\n]*\n|^\}\n|^'+FWD.pattern,t,re.M):
        s=m[0]
        if s.startswith('namespace'): ns.append(m[1])
        elif s.startswith('}'):
            if len(ns)>1: ns.pop()
        else: out.append((ns[-1],m[2],m.start(),m.end()))
    return out
# which folders a folder sees, from CMakeLists.txt
cm=open('CMakeLists.txt').read().replace('${subjects}','qdVerifierCore/src')
path={};dep={}
for m in re.finditer(r'qd_folder\((\S+?)((?: \S+)*)\)',cm):
    p=m[1]; n=p.split('/')[-1]
    if n=='src': n=p.split('/')[-2]
    path[n]=p; dep[n]=m[2].split()
def mod(f): return max((n for n in path if f.startswith(path[n]+'/')),key=lambda n:len(path[n]),default=None)
def sees(a,b,seen=None):
    return a==b or any(sees(x,b) for x in dep.get(a,()))
D={f:{(a,b) for a,b,_,_ in fwds(T[f])} for f in fs if f.endswith('Declarations.h')}
# own declarations only; includes reached are added
for f in D:
    for g in reach(f):
        if g in D: D[f]=D[f]|D[g]
total=0
for f in fs:
    if f in D or f.startswith(('tests','examples')) or '/triangulation/' in f or '/rendering/' in f or f.startswith('qdVerifierUtil/src/interface/qdKinetraVerifier'): continue
    fw=fwds(T[f])
    if not fw: continue
    r=reach(f)
    best=None
    for d,names in D.items():
        hit=[x for x in fw if (x[0],x[1]) in names]
        if not sees(mod(f),mod(d)): continue
        if not hit: continue
        t=T[f]
        for _,_,a,b in sorted(hit,key=lambda x:-x[2]): t=t[:a]+t[b:]
        t=re.sub(r'^namespace [\w:]+\n\{\n+\} // namespace[^\n]*\n\n?','',t,flags=re.M)
        t=re.sub(r'^namespace [\w:]+\n\{\n+\}\n\n?','',t,flags=re.M)
        t=re.sub(r'(^namespace [\w:]+\n\{\n)\n+',r'\1',t,flags=re.M)
        has=d in r
        if not has:
            lines=re.findall(r'^#include "[^"]+"\n',t,re.M)
            new='#include "%s"\n'%d
            if lines:
                after=[l for l in lines if l<new]
                if after: t=t.replace(after[-1],after[-1]+new,1)
                else: t=t.replace(lines[0],new+lines[0],1)
            else: t=t.replace('#pragma once\n\n','#pragma once\n\n'+new+'\n',1)
        save=T[f].count('\n')-t.count('\n')
        if best is None or (save,-len(names))>(best[0],-len(D[best[1]])): best=(save,d,has,[x[1] for x in hit],t)
    if best and best[0]>0:
        total+=best[0]
        print(best[0],f,best[1],'already there' if best[2] else '',*best[3])
        if apply: open(f,'w').write(best[4])
print(total)
