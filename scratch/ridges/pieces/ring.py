import sys,math
from collections import defaultdict
d=defaultdict(lambda:[0,0,0,0])
for l in open(sys.argv[1]):
    w=l.split()
    if not w or w[0]!='S': continue
    a=list(map(float,w[1:4]));b=list(map(float,w[4:7]))
    x=(a[0]+b[0])/2-20;y=(a[1]+b[1])/2-20
    r=math.hypot(x,y)
    if abs(r-13)>0.25: continue
    L=math.dist(a,b); k=int(math.degrees(math.atan2(y,x))%360//10)
    e=d[k]; e[0]+=L; e[1]+=L*float(w[8]); e[2]+=L*(w[-1]=='DRAWN'); e[3]+=(a[2]+b[2])/2*L
for k in range(36):
    e=d[k]
    if e[0]: print(k*10, 'cover %.2f sharp %.3f drawn %.2f z %.2f'%(e[0]/(13*math.pi/18), e[1]/e[0], e[2]/(13*math.pi/18), e[3]/e[0]))
    else: print(k*10,'none')
