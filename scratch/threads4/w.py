import re,sys,collections
c=collections.Counter()
for l in open(sys.argv[1]):
    m=re.match(r'\s*width (\S+) to .*?width (\S+) to',l)
    if m:
        w=float(m[1])+float(m[2])
        if .85<w<1.15: c[round(w,3)]+=1
s=0
for k in sorted(c): s+=c[k]; print(k,c[k],end='; ')
print()
