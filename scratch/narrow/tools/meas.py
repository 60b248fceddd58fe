import sys,math
for zl in (9.5,9.6,9.65,9.7,9.75,9.8,9.85):
    o=[]
    for f in sys.argv[1:]:
        s=0
        for l in open(f):
            a=list(map(float,l.split())); z=(a[2]+a[5])/2
            if zl<z<9.99: s+=abs(a[5]-a[2])
        o.append(round(s,2))
    print(zl,o)
