import re,sys,math
for l in open(sys.argv[1]):
    if 'RHO' not in l: continue
    m=re.search(r'n (\S+) (\S+) (\S+) .*one (\S+) (\S+) (\S+) d (\S+) other (\S+) (\S+) (\S+) d (\S+) +RHO (\S+)',l)
    if not m: continue
    v=list(map(float,m.groups()))
    d=int(l.split()[1])
    n=v[0:3]; s1=v[3:6]; d1=v[6]; s2=v[7:10]; d2=v[10]; rho=v[11]
    # stock frame to board frame: sides are printed in board frame: z = axis d
    nb=[n[(d+1)%3],n[(d+2)%3],n[d]]
    dot=lambda a,b:sum(x*y for x,y in zip(a,b))
    c1=min(1,dot(nb,s1)); c2=min(1,dot(nb,s2)); c=dot(s1,s2)
    a1=math.acos(c1); a2=math.acos(c2); th=math.acos(c)
    if d1<=0 or d2<=0: print('neg',d,l[:40],d1,d2); continue
    if a2==0 or a1==0 or th==0: continue
    q=math.sin(a1)/math.sin(a2)*d2/d1; T=math.tan(th/2)
    t=(-(1+q)+math.sqrt((1+q)**2+4*q*T*T))/(2*q*T)
    al=2*math.atan(t)
    B=d1/(1-math.cos(al)); A=d2/(1-math.cos(th-al))
    st='moved' if '=>' in l else 'stays'
    print(d, l.split()[2:5], 'c %.2f %.2f th %.2f sum %.2f'%(c1,c2,math.degrees(th),math.degrees(a1+a2)), 'd %.2f %.2f'%(d1,d2),'rho %.2f  B %.2f A %.2f mean %.2f  simple %.2f'%(rho,B,A,math.sqrt(A*B),math.sqrt(d1*d2/(1-c1)/(1-c2))),st)
