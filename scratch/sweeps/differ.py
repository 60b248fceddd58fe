import sys
a=[l.split() for l in open(sys.argv[1])]; b=[l.split() for l in open(sys.argv[2])]
lim=float(sys.argv[3]); n=0
for x,y in zip(a,b):
    va=[float(v) for v in x[4::2]]; vb=[float(v) for v in y[4::2]]
    d=max(abs(p-q) for p,q in zip(va,vb)); f=x[3::2]!=y[3::2]
    if d>lim or f: n+=1; print(round(d,1),'FLAGS' if f else '',' '.join(x),'|',' '.join(y[3:]))
print(n,'of',min(len(a),len(b)))
