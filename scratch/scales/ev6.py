import pickle
d=pickle.load(open('feat.pkl','rb'))
def score(st,k,s0,fz):
    L=sum(a for a,b in st); t=-1; w=0
    G=lambda t: t*(1-k*(1-t*t))
    for a,b in st:
        n=t+2*a/L; w+=((fz if b<.10001 else b)-s0)*L/2*(G(n)-G(t)); t=n
    return w
for fz in (.1,.05):
 for k in (1.8,2,2.2,2.4,2.7):
  f=lambda j,q0: sorted(score(st,k,0,fz) for raw,q,p,st in d[j] if q==q0)
  print('fz',fz,'k',k,'| good:',*('%s %.2f'%(j,f(j,q)[0]) for j,q in (('y73',0),('h155',0),('F_g01',1),('t28',1),('x14',1))),'| bad:',*('%s %s'%(j,' '.join('%.2f'%x for x in f(j,0)[::-1][:3])) for j in ('v07','t28','F_g02','F_g03','F_g04','y46','y70')))
