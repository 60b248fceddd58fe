# declare.py [apply]: names that several headers declare, told once per floor
import sys,re,os,collections
sys.path.insert(0,'/work/desk/broom5')
from names import *
floors=['tooltraces','workpiece','state']
PATH={k:f'qdVerifierCore/src/{k}/Declarations.h' for k in floors}
own={'tooltraces':['tooltraces'],'workpiece':['nails','workpiece','SolidIntersection'],'state':['state'],'engine':['engine','parameters']}
PH='qdKinetraVerifierProgressHandler'
least=int(os.environ.get('LEAST','2'))
def ns_blocks(s):
    # forward declarations directly in `namespace Verifier {`
    out=[]; ns=None
    for m in re.finditer(r'^namespace ([\w:]+)\n\{\n|^\} // namespace[^\n]*\n|^\}\n|^((?:class|struct) (\w+);\n)',s,re.M):
        if m.group(1): ns=m.group(1)
        elif m.group(3): out.append((ns,m.group(3),m.start(2),m.end(2)))
        else: ns=None
    return out
OK=set(open(os.environ['ALLOW']).read().split()) if 'ALLOW' in os.environ else None
allow=lambda f: not f.startswith('qdVerifierCore/src/triangulation/') and (OK is None or f in OK)
cnt=collections.Counter()
for f in decl:
    for ns,n,a,b in ns_blocks(txt[f]):
        if ns=='Verifier' or (ns is None and n==PH): cnt[n]+=1
floor_of={}
for k in floors:
    for n,c in cnt.items():
        if n in defs and subj(defs[n]) in own[k] and c>=least: floor_of[n]=k
floor_of[PH]='tooltraces'
def visible(k,f): return k in closure(subj(f))
inc={f:re.findall(r'#include "([^"]+)"',s) for f,s in txt.items()}
def reach(f):
    seen=set();st=[f]
    while st:
        x=st.pop()
        for y in inc.get(x,[]):
            if y not in seen: seen.add(y); st.append(y)
    return seen
gain=0; new={}
order=sorted([f for f in decl if allow(f)],key=lambda f:len(reach(f)))
up={k:set(floors[:i+1]) for i,k in enumerate(floors)}
for f in order:
    s=txt[f]; r=reach(f)
    cand=[(n,a,b) for ns,n,a,b in ns_blocks(s) if (ns=='Verifier' or (ns is None and n==PH)) and n in floor_of and visible(floor_of[n],f)]
    # which floor does it reach already?
    have=set()
    for k in floors:
        if PATH[k] in r: have|=up[k]
    best=None
    for k in [None]+floors:
        if k and not visible(k,f): continue
        h=have|(up[k] if k else set())
        rem=[c for c in cand if floor_of[c[0]] in h or defs[c[0]] in r]
        t=s
        for n,a,b in sorted(rem,key=lambda c:-c[1]): t=t[:a]+t[b:]
        t=re.sub(r'\n{3,}','\n\n',t)
        t=re.sub(r'(^namespace [\w:]+\n\{\n)\n+',r'\1',t,flags=re.M)
        t=re.sub(r'^namespace [\w:]+\n\{\n\} // namespace[^\n]*\n\n?','',t,flags=re.M)
        if k:
            i=f'#include "{PATH[k]}"\n'
            incs=list(re.finditer(r'^#include "[^"]+"\n',t,re.M))
            if incs:
                p=next((m.start() for m in incs if m.group(0)>i),incs[-1].end()); t=t[:p]+i+t[p:]
            else:
                t=re.sub(r'^#pragma once\n\n',lambda m:m.group(0)+i+'\n',t,count=1)
        g=s.count('\n')-t.count('\n')
        if best is None or g>best[0]: best=(g,k,t,[c[0] for c in rem])
    g,k,t,names=best
    if g>0 and names:
        gain+=g; new[f]=t
        if k: inc[f].append(PATH[k])
tot=0
kinds={m.group(2):m.group(1) for s in txt.values() for m in re.finditer(r'^(class|struct)(?: QD_API)? (\w+)(?: final)?(?: :[^;{]*)?\n?\{',s,re.M)}
for i,k in enumerate(floors):
    ns=sorted(n for n,x in floor_of.items() if x==k and n!=PH)
    body='#pragma once\n\n'+(f'#include "{PATH[floors[i-1]]}"\n\n' if i else '')+(f'class {PH};\n\n' if k=='tooltraces' else '')+'/// For headers that only name them.\nnamespace Verifier\n{\n'+''.join(f'{kinds[n]} {n};\n' for n in ns)+'} // namespace Verifier\n'
    tot+=body.count('\n'); new[PATH[k]]=body
print('gain',gain,'new files',tot,'net',gain-tot,'headers',len(new))
if 'apply' in sys.argv:
    for f,t in new.items(): open(f,'w').write(t)
