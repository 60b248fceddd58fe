import sys
def load(f):
    d={}
    for l in open(f): d.setdefault(l.split()[0],[]).append(l)
    return d
a,b=load(sys.argv[1]),load(sys.argv[2])
print(len(a),'jobs;',[(j,len(set(a[j])-set(b.get(j,[]))),len(set(b.get(j,[]))-set(a[j]))) for j in a if a[j]!=b.get(j)])
