# Forward declarations that no includer needs: all of them reach the full definition anyway, or don't use the name.
import re,subprocess,collections,functools
fs=[f for f in subprocess.run(['git','ls-files','*.h','*.cpp','*.inc'],capture_output=True,text=True).stdout.split()]
S=set(fs); T={f:open(f,errors='replace').read() for f in fs}
inc={f:[i for i in re.findall(r'^#include "([^"]+)"',T[f],re.M) if i in S] for f in fs}
def reach(f):
    seen=set(); st=[f]
    while st:
        x=st.pop()
        for i in inc[x]:
            if i not in seen: seen.add(i); st.append(i)
    return seen
R={f:reach(f) for f in fs}
code={f:re.sub(r'//.*','',T[f]) for f in fs}
defs=collections.defaultdict(set)
for f in fs:
    for m in re.finditer(r'^ *(?:class|struct|enum class|enum) (?:QD_API |QD_[A-Z_]+ |alignas\([^)]*\) )?(\w+)(?: final)?\s*(?:: [^;{]*)?\s*\{',code[f],re.M): defs[m[1]].add(f)
for f in fs:
    if not f.endswith('.h'): continue
    for m in re.finditer(r'^(?:template <[^>]*>\n)?(?:class|struct|enum class) (\w+)(?: : [\w:]+)?;',code[f],re.M):
        n=m[1]; d=defs[n]
        if not d: print('undefined',f,n); continue
        need=[]
        for g in fs:
            if g!=f and f not in R[g]: continue
            uses=re.findall(r'\b'+n+r'\b',code[g])
            if g==f: uses=uses[1:]
            if uses and not (R[g]|{g})&d: need.append(g)
        if not need: print('needless',f,n,sorted(d))
        elif len(need)==1 and need[0]!=f: print('one',f,n,need)
