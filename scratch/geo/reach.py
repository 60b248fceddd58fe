# objects of the train's build: which are reached from the api's objects, by symbols
import subprocess,sys,os,collections
root=sys.argv[1]
objs=[]
for d,_,fs in os.walk(root):
    if any(x in d for x in ('/tests','/benchmarks','/examples')): continue
    for f in fs:
        if f.endswith('.o'): objs.append(os.path.join(d,f))
defs=collections.defaultdict(list); und={}
for o in objs:
    out=subprocess.run(['nm',o],capture_output=True,text=True).stdout
    u=set()
    for l in out.splitlines():
        p=l.split()
        if p[-2] in 'U': u.add(p[-1])
        elif p[-2] in 'TDBRVWu': 
            if p[-2] in 'TDBR': defs[p[-1]].append(o)
            if p[-2] in 'VW' : defs.setdefault(p[-1],[]);
    und[o]=u
start=[o for o in objs if '/api' in o or 'api.dir' in o]
seen=set(start);q=list(start)
while q:
    o=q.pop()
    for u in und[o]:
        for d in defs.get(u,()):
            if d not in seen: seen.add(d);q.append(d)
for o in sorted(objs):
    if o not in seen: print(o.replace(root,''))
