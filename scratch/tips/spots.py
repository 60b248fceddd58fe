import sys,re,math
# spots.py LOG N SIZE: N places, most crowded first, at least SIZE apart
ps=[]
for l in open(sys.argv[1]):
    m=re.match(r'DIFF (\S+) (\S+) (\S+) by (\S+) (\S+)',l)
    if m: ps.append(tuple(map(float,m.groups())))
n=int(sys.argv[2]); size=float(sys.argv[3])
cells={}
for p in ps: cells.setdefault(tuple(int(math.floor(c/size)) for c in p[:3]),[]).append(p)
import random
random.seed(1)
ks=sorted(cells,key=lambda k:-len(cells[k]))
out=[]
zs=set()
for k in ks:
    p=cells[k][len(cells[k])//2]
    key=(round(math.hypot(p[0],p[1])/1),round(p[2]/1))
    if key in zs: continue
    zs.add(key); out.append((len(cells[k]),p))
    if len(out)>=n: break
for c,p in out: print(c,*p)
