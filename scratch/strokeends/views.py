import subprocess,math
S={'B144':(130,26,32,.85),'B145':(72,50,40,.85),'B149':(74,30,34,.85),'B152':(132,132,18,.85),'B164':(130,90,34,.85)}
R={'B156':(71,26,.92),'B158':(62,46,.95),'B125':None,'B137':None}
import sys
n=sys.argv[1]
for l in open('places.txt'):
    f,p=l.split(); j=f[:4]; px,py=p.split(',')
    if j in S:
        a=S[j]; c=[a[0]/2,a[1]/2,a[2]/2]; e=.85*math.hypot(*a[:3])
    elif R.get(j):
        r,h,m=R[j]; c=[0,0,h/2]; e=.85*math.hypot(2*r,2*r,h)*1.15*m
    else: continue
    print(subprocess.check_output(['/work/desk/calmer/near',j,','.join(map(str,c+[e,-50,30])),px,py,n],text=True).strip())
