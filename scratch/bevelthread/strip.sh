bash /work/desk/bevelthread/h.sh d "$1" NAIL=9,9,11.8,7 "${@:2}" | python3 -c "
import sys,re,math
cur=None; out={}
for l in sys.stdin:
    l=l.rstrip()
    if l.startswith('NAIL'):
        m=re.search(r'NAIL (\d) exit (\d) angle (\S+) r (\S+) z (\S+) normal out (\S+) z (\S+) data (\d+)',l)
        b,e,a,r,z,o,nz,d=m.groups(); a=math.radians(float(a)); r=float(r); x=r*math.cos(a)-9; y=r*math.sin(a)-9
        cur=(round(math.degrees(math.atan2(y,x)),1),b,round(math.hypot(x,y),3),float(z),nz,d); out.setdefault(cur,[])
    elif cur: 
        l=re.sub(r'\(0.000 \S+\) \[0.00 0.00\] \(0.000 0.000\) \[0.00 0.00\]','',l)
        if l not in out[cur]: out[cur].append(l.strip())
for k in sorted(out):
    if k[1]=='2' and 5.85<k[2]<6.2 and k[3]>11.6 and k[4]=='0.71': print(*k,' | '.join(out[k])[-420:])
"
