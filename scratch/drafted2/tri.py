import re,sys
s=set()
for l in open(sys.argv[1]):
    if not l.startswith('tri'): continue
    head,*c=l.split('|')
    n=re.search(r'nail \(([^)]*)\) face \(([^)]*)\)',head).groups()
    v=[]
    for x in c:
        f=re.findall(r'-?\d+\.\d+',x); fl=re.search(r' f(\d)',x).group(1)
        v.append((float(f[2]),'%.2f,%.2f,%.2f r(%s %s)f%s s(%s %s)'%(float(f[0]),float(f[1]),float(f[2]),f[4],f[5],fl,f[7],f[8])))
    s.add((max(a for a,_ in v),n,tuple(b for _,b in v)))
for z,n,v in sorted(s): print(n[0],'|',n[1],'|',' | '.join(v))
