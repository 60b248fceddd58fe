# ends whose normals lie between floor and wall and stay
import sys,re,math
for l in open(sys.argv[1]):
    if '=>' in l: continue
    f=l.split(); p=list(map(float,f[2:5])); n=list(map(float,f[6:9]))
    r=math.hypot(p[0],p[1]); out=(n[0]*p[0]+n[1]*p[1])/r
    if 0.15<out<0.985 and n[2]>0: print('%.2f'%out,'r %.3f'%r, l.strip()[:330])
