import sys,os,hashlib
a,b=sys.argv[1:3]
d=set()
for f in sorted(os.listdir(b)):
    if f.endswith('.png') and os.path.exists(a+'/'+f):
        if open(a+'/'+f,'rb').read()!=open(b+'/'+f,'rb').read(): d.add(f)
jobs=sorted({f.split('-')[0] for f in d})
print(len(d),len(jobs),' '.join(jobs))
