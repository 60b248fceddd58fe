import sys
sys.stdout=open('/tmp/ribs/x6','w')
from ev5 import *
sys.stdout=sys.__stdout__
# components: A = sum s*l*(f2+ft+t2), B = sum s*l, L
C={}
for j in J:
    C[j]=[]
    for c in E[j]:
        if c['n']!=(1,1): continue
        L=sum(l for l,_,_ in c['st']); f=-1; A=B=0
        for l,s,h in c['st']:
            t=f+2*l/L; A+=s*l*(f*f+f*t+t*t); B+=s*l; f=t
        C[j].append((A,B,L))
now=lambda A,B,L:2*A-B-.02*L
res=[]
for e in (0.95,1,1.05,1.1,1.15,1.2,1.25,1.3):
  for b in [x/8 for x in range(8,25)]:
    al=e+b
    for k in (.01,.015,.02,.025,.03,.035,.04,.045,.05,.055,.06):
      W=lambda q:al*q[0]-b*q[1]-k*q[2]
      neg=max(max(map(W,C[j])) for j in ('A06','h183','y46')); pos=min(min(map(W,C[j])) for j in ('y73','h155'))
      if neg>=.98 or pos<=1.015: continue
      more={j:sum(W(q)>=1 and now(*q)<1 for q in C[j]) for j in C}; less={j:sum(W(q)<1 and now(*q)>=1 for q in C[j]) for j in C if j not in('A06','h183')}
      res.append((sum(more.values())+sum(less.values()),-min(pos-1,1-neg),e,b,k,'%.3f %.3f'%(neg,pos),{a:x for a,x in more.items() if x},{a:x for a,x in less.items() if x}))
res.sort(key=lambda r:r[:2])
for r in res[:25]: print(*r)
print(len(res))
