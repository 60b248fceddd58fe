import sys
def rd(f):
    d={}
    for l in open(f):
        w=l.split()
        if w[0]==sys.argv[3] and w[1]!='sure': d[(w[1],w[2])]=w[3:]
    return d
a,b=rd(sys.argv[1]),rd(sys.argv[2])
for k in a:
    if k not in b: print('lost',*k,*a[k])
for k in b:
    if k not in a: print('new',*k,*b[k])
