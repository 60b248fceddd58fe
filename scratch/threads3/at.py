import math,sys
def at(px,py,ext,c,tilt,turn,R):
    f=ext/948; t=math.radians(turn); k=math.radians(-tilt)
    # centre in turned frame
    rot=lambda x,y:(x*math.cos(t)-y*math.sin(t), x*math.sin(t)+y*math.cos(t))
    best=None
    for s in (1,-1):
        cx,cy=rot(c[0],c[1]) if s==1 else None or (c[0]*math.cos(t)+c[1]*math.sin(t), -c[0]*math.sin(t)+c[1]*math.cos(t))
        xr=cx+(px-632)*f
        if abs(xr)>R: continue
        yr=-math.sqrt(R*R-xr*xr)
        z=((474-py)*f-(yr-cy)*math.cos(k))/math.sin(k)+c[2]
        a=math.atan2(yr,xr)-(t if s==1 else -t)
        print(s,'angle %.1f z %.2f'%(math.degrees(a)%360,z),end='   ')
    print()
px,py,ext,x,y,z,tilt,turn,R=map(float,sys.argv[1:10])
at(px,py,ext,(x,y,z),tilt,turn,R)
