import re,sys
def rd(f):
    out=[]
    for l in open('/tmp/ribs/c/'+f):
        m=re.match(r'(DRAWN|no   ) w (\S+) raw (\S+) len (\S+) ends (\d+) (\d+) \((.*?)\) \((.*?)\) \|(.*)',l)
        if not m: continue
        st=[(float(a),float(b)) for a,b in re.findall(r'([\d.]+):([\d.]+)',m[9])]
        p=[tuple(map(float,m[k].split(','))) for k in (7,8)]
        out.append(dict(now=float(m[2]),raw=float(m[3]),L=float(m[4]),n=(int(m[6]),int(m[5])),st=st,p=p))  # n: count at t=-1, +1
    return out
J=['y73','h155','A06','h183','v07','y46','g02','g03','g04','y81','y95','y96','A03']
D={j:rd(j) for j in J}
import math
D['A06']=[c for c in D['A06'] if math.hypot(c['p'][0][0]-60,c['p'][0][1]-60)<10]
D['h183']=[c for c in D['h183'] if math.hypot(c['p'][0][0]-12,c['p'][0][1]-12)<8]
def halves(c,S):
    L=sum(l for l,_ in c['st']); h=[0,0]; f=-1
    for l,s in c['st']:
        t=f+2*l/L
        h[0]+=s*(S(min(t,0))-S(min(f,0))); h[1]+=s*(S(max(t,0))-S(max(f,0))); f=t
    return h,L
def ev(name,S,k=0.0,comb=min):
    print('==',name)
    for j in J:
        r=[]
        for c in D[j]:
            if c['n']!=(1,1): continue
            h,L=halves(c,S); r.append(L*comb(*h)-k*L)
        r.sort(); 
        print(f'{j}: n={len(r)} drawn {sum(x>=1 for x in r)}', ' '.join('%.2f'%x for x in r[:8]),'...',' '.join('%.2f'%x for x in r[-8:]))
if __name__=='__main__':
    c6=lambda t:2*t**3-t
    ev('now',c6,.02,lambda a,b:(a+b)/2)
    ev('min',c6,.02)
    ev('min no blunt',c6,0)
    ev('min plain',lambda t:t,0)
    ev('min 3t2',lambda t:t**3,0)
    ev('min 2|t|',lambda t:t*abs(t),0)
    ev('min 4|t|-1',lambda t:2*t*abs(t)-t,0)
