import sys,math
# err.py FILE: A129's wall: shown and known normals against the ideal ones, by height
top=19.7
def w(x):
    t=(x-26)/104; return 15*t**.45*(1-t)**.75*1.75
def surf(x,z): # y on the upper wall
    s=(top-z)/(.8*w(x)); t=(x-26)/104
    return 35+3*math.sin(math.pi*t)+w(x)*math.sqrt(max(0,1-s*s))
def normal(x,z):
    z=min(z,top-.02); d=1e-3
    dx=(surf(x+d,z)-surf(x-d,z))/(2*d); dz=(surf(x,z+d)-surf(x,z-d))/(2*d)
    n=(dx,-1,dz); l=math.sqrt(sum(c*c for c in n)); return [c/l for c in n]
B={}
seen=set()
for l in open(sys.argv[1]):
    v=list(map(float,l.split())); k=tuple(v)
    if k in seen or not (83<v[0]<97 and 46<v[1]<51 and 14<v[2]<19.71) or v[5]>.9 or v[4]>0: continue
    seen.add(k)
    i=normal(v[0],v[2]); az=lambda n: math.degrees(math.atan2(n[0],-n[1]))
    b=B.setdefault((round(v[2]*2)/2),[0]*9)
    b[0]+=1
    for q,n in ((1,v[3:6]),(5,v[6:9])):
        e=az(n)-az(i); b[q]+=e; b[q+1]+=e*e; e=math.degrees(math.asin(n[2])-math.asin(i[2])); b[q+2]+=e; b[q+3]+=e*e
for z in sorted(B):
    n=B[z][0]; m=[c/n for c in B[z][1:]]
    print("%5.1f %4d | shown side %5.2f +- %4.2f, up %5.2f +- %4.2f | known side %5.2f +- %4.2f, up %5.2f +- %4.2f"%(z,n,m[0],math.sqrt(max(0,m[1]-m[0]**2)),m[2],math.sqrt(max(0,m[3]-m[2]**2)),m[4],math.sqrt(max(0,m[5]-m[4]**2)),m[6],math.sqrt(max(0,m[7]-m[6]**2))))
