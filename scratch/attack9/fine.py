import sys,re
a,b=[{l.split()[0]:dict(zip(l.split()[1::2],map(float,l.split()[2::2]))) for l in open(f) if ' far ' in l} for f in sys.argv[1:3]]
ks=['far','hole','tint','extra','less']
n=[k for k in a if k in b]
print(len(n),'sums',{k:(round(sum(a[i][k] for i in n),1),round(sum(b[i][k] for i in n),1)) for k in ks})
for k in ks:
    d=sorted(n,key=lambda i:a[i][k]-b[i][k])
    print(k,'worse:',[(i,a[i][k],b[i][k]) for i in d[:6] if b[i][k]-a[i][k]>.9],'better:',sum(a[i][k]-b[i][k]>.9 for i in n),'worse:',sum(b[i][k]-a[i][k]>.9 for i in n))
