import sys,collections
n=collections.Counter(); ex={}
for a,b in zip(open(sys.argv[1]),open(sys.argv[2])):
    if a!=b:
        j=a.split()[0]; n[j]+=1
        p=a.split(); q=b.split()
        d=max(abs(float(p[3])-float(q[3])),abs(float(p[4])-float(q[4])))
        if j not in ex or d>ex[j][0]: ex[j]=(d,a.strip(),b.strip()[-12:])
for j,c in n.most_common(): print(j,c,ex[j])
