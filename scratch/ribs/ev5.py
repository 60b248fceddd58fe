import re, ev
from ev import *
def rd2(f):
    out=[]
    for l in open('/tmp/ribs/c/'+f):
        m=re.match(r'(DRAWN|no   ) w (\S+) raw (\S+) len (\S+) ends (\d+) (\d+) \((.*?)\) \((.*?)\) \|(.*)',l)
        if not m: continue
        st=[(float(a),float(b),h) for a,b,h in re.findall(r'([\d.]+):([\d.]+)(h?)',m[9])]
        out.append(dict(n=(int(m[6]),int(m[5])),st=st,p=[tuple(map(float,m[k].split(','))) for k in (7,8)]))
    return out
E={j:rd2(j) for j in J}
E['A06']=[c for c in E['A06'] if math.hypot(c['p'][0][0]-60,c['p'][0][1]-60)<10]
E['h183']=[c for c in E['h183'] if math.hypot(c['p'][0][0]-12,c['p'][0][1]-12)<8]
def fix(st,mode):
    H=sum(l for l,s,h in st if h); L=sum(l for l,s,h in st)
    if mode==0: return [(l,s) for l,s,h in st]
    if mode==1: return [(l,s*s if h and 2*H<L else s) for l,s,h in st]   # as most of the line
    if mode==2: return [(l,min(s,s*s)) for l,s,h in st] if 0 else [(l,s*s if h else s) for l,s,h in st]
mean=lambda a,b:(a+b)/2
geo=lambda a,b:math.sqrt(max(a,0)*max(b,0))
har=lambda a,b:2*a*b/(a+b) if a>0 and b>0 else 0
for cn,comb in (('mean',mean),('geo',geo),('har',har),('min',min)):
 for mode in (0,1,2):
  for b in (1,1.25,1.5):
   for k in (0.01,.02):
    S=lambda t:(1+b)*t**3-b*t
    v={}
    for j in J:
        r=[]
        for c in E[j]:
            if c['n']!=(1,1): continue
            st=fix(c['st'],mode); L=sum(l for l,_ in st); h,_=halves(dict(st=st),S); r.append(L*comb(*h)-k*L)
        v[j]=sorted(r)
    print(cn,mode,b,k,'neg',*['%.2f'%v[j][-1] for j in ('A06','h183','y46')],'pos',*['%.2f'%v[j][0] for j in ('y73','h155')],'y9','%.2f %.2f'%(v['y96'][0],v['y95'][2]),'n',*[sum(x>=1 for x in v[j]) for j in ('v07','g02','g03','g04','y81')])
