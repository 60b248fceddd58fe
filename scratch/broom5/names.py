import subprocess,re,collections,os,sys
fs=subprocess.check_output("git ls-files '*.h' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,text=True).split()
txt={f:open(f).read() for f in fs}
deps={}
for m in re.finditer(r'^qd_folder\((\S+)(.*)\)',open('CMakeLists.txt').read(),re.M):
    n=m.group(1).split('/')[-1]; deps[n]=m.group(2).split()
deps.setdefault('SolidIntersection',['nails'])
def closure(n):
    s={n};st=[n]
    while st:
        for d in deps.get(st.pop(),[]):
            if d not in s: s.add(d); st.append(d)
    return s
def subj(f):
    p=f.split('/')
    if p[0]!='qdVerifierCore': return p[0]
    return 'SolidIntersection' if p[1]=='SolidIntersection' else (p[2] if len(p)>3 else p[1])
defs={}
for f,s in txt.items():
    for m in re.finditer(r'^(?:class|struct)(?: QD_API)? (\w+)(?: final)?(?: :[^;{]*)?\n?\{',s,re.M): defs.setdefault(m.group(1),f)
decl=collections.defaultdict(list)
for f,s in txt.items():
    if not f.startswith('qdVerifierCore'): continue
    for m in re.finditer(r'^(?:class|struct) (\w+);\n',s,re.M): decl[f].append(m.group(1))
if __name__=='__main__':
    c=collections.Counter(); by=collections.defaultdict(collections.Counter)
    for f,ds in decl.items():
        for d in ds:
            if d in defs: by[subj(defs[d])][d]+=1
            else: by['?'][d]+=1
    for k,v in by.items(): print(k,sum(v.values()),v.most_common(12))
    up=[(f,d) for f,ds in decl.items() for d in ds if d in defs and subj(defs[d]) not in closure(subj(f))]
    print('up',len(up),up[:40])
