# defaults.py FOLDER...: default arguments that no call ever gives, or that every call gives
import re,subprocess,sys,collections
exec(open('/work/desk/fewer/same.py').read().split('decl=set()')[0])
allf={f:re.sub(r'//[^\n]*','',open(f,errors='replace').read()) for f in fs}
calls=collections.defaultdict(list)
for f,s in allf.items():
    for m in re.finditer(r'(?<![\w~])([A-Z]\w+|qd\w+)(?:<[^;()]*>)?[\(\{]',s):
        a,j=args(s,m.end()-1)
        if a is not None: calls[m[1]].append((f,len([x for x in a if x]),a))
for f,s in prod.items():
    if not any(x in f for x in sys.argv[1:]) : continue
    for m in re.finditer(r'\b(\w+)\(',s):
        a,j=args(s,m.end()-1)
        if not a: continue
        d=[i for i,x in enumerate(a) if re.search(r'[\w>&\*] *= *[^=]',x) and re.match(r'(const |std::|[\w:]+[ &\*<])',x) and '[' not in x[:2]]
        if not d or not s[j+1:j+30].strip().startswith((';','const','{',':','=')): continue
        n=[k for ff,k,aa in calls[m[1]] if aa!=a and not any('=' in x for x in aa)]
        if not n: continue
        given=max(n)
        if given<=d[-1]: print('NEVER',f,m[1],a[d[-1]],'most given',given,len(n))
        defs=[k for ff,k,aa in calls[m[1]] if aa!=a]
