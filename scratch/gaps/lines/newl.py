# newl.py JOB VARIANTDBG: info on lines that are new
import subprocess,sys,collections
job,rd,old,new=sys.argv[1:5]
def load(f):
    s=set()
    for l in open(f):
        p=l.split(None,1)
        if p[0]==job and not p[1].startswith('sure'): s.add(' '.join(p[1].split()[:2]))
    return s
n=load(new)-load(old)
out=subprocess.run([rd,'/tmp/strokes/d/'+job],env={'WHERE':'0,0,1e6'},capture_output=True,text=True).stdout
res=collections.OrderedDict()
import re
want=set()
for k in n:
    a=[tuple(round(float(v),3) for v in q.split(',')) for q in k.split()]
    want.add(tuple(a))
for l in out.splitlines():
    if not l.startswith('DBG'): continue
    w=l.split()
    k=((float(w[1]),float(w[2]),float(w[3])),(float(w[5]),float(w[6]),float(w[7])))
    if k in want:
        m=re.search(r'(line.*)$',l).group(1)
        res.setdefault(m,[]).append(l[4:].split(' line')[0])
for m,v in res.items():
    print(m); 
    for x in (v if len(v)<3 else [v[0],v[-1]]): print('    ',x)
