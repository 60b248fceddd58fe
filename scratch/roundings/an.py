import sys,math
side=int(sys.argv[2]) if len(sys.argv)>2 else 3
a=0.6+math.pi/4+side*math.pi/2; n=(math.cos(a),math.sin(a)); t=(-n[1],n[0])
vs={}
for l in open(sys.argv[1]):
    if not l.startswith('T '): continue
    f=l.split(); k=f[1]; v=list(map(float,f[2:]))
    for i in range(3):
        p=v[3*i:3*i+3]; x,y=p[0]-8,p[1]-8
        d=7*math.cos(math.pi/4)-(x*n[0]+y*n[1]); s=x*t[0]+y*t[1]
        if abs(s)<4.2 and -0.1<d<0.8 and p[2]>5.2: vs.setdefault((round(s,4),round(d,4),round(p[2],4)),set()).add(k)
out=[]
for (s,d,z),k in sorted(vs.items()):
    ang=math.degrees(math.atan2(z-5.5,0.5-d))
    if d<0.5 and z>5.5: e=math.hypot(0.5-d,z-5.5)-0.5
    else: e = (z-6) if d>=0.5 else -d
    out.append((s,ang,e/0.28,len(k)))
import statistics
es=[e for s,a,e,k in out if 0<a<90]
print(len(out),'rms',math.sqrt(sum(e*e for e in es)/len(es)),'min',min(es),'max',max(es))
b=[ (s,a) for s,a,e,k in out if k>1]
print('border angles', ' '.join('%.0f'%a for s,a in b))
if len(sys.argv)>3:
    for o in out: print('%.2f %5.1f %6.3f %d'%o)
