# zs.py: heights over one nail along the helix of number 104 (STEEP=2.5): where the lowest place lies
import math,sys
def show(R,c,r,drop,turn,x,y,at0,frm):
    best=None
    for i in range(0,2001):
        t=i/2000; a=at0+math.radians(turn)*t
        d=math.hypot(x-20-r*math.cos(a),y-20-r*math.sin(a))
        if d>R: z=None
        else: z=frm+t*drop+(0 if d<=R-c else c-math.sqrt(max(0,c*c-(d-R+c)**2)))
        if i%100==0: print("%.2f d %.3f z %s"%(t,d,"-" if z is None else "%.3f"%z))
        if z is not None and (best is None or z<best[0]): best=(z,t,d)
    print("lowest",best)
show(*map(float,sys.argv[1:]))
