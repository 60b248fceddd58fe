import sys,math
# px.py VIEW x y [radius]: where a pixel of a bar's picture lies (bar around z)
v=list(map(float,sys.argv[1].split(','))); px,py=float(sys.argv[2]),float(sys.argv[3]); r=float(sys.argv[4])
s=v[3]/948; X=(px-632)*s; Y=(474-py)*s
t,u=math.radians(v[4]),math.radians(v[5])
def world(d):
    x,y,z=X,Y,d
    # inverse of Rx(t)
    y,z=math.cos(t)*y+math.sin(t)*z, -math.sin(t)*y+math.cos(t)*z
    x,y=math.cos(u)*x+math.sin(u)*y, -math.sin(u)*x+math.cos(u)*y
    return x+v[0],y+v[1],z+v[2]
best=None
for i in range(-4000,4000):
    d=i*0.005; p=world(d)
    if math.hypot(p[0],p[1])<r: best=(d,p)   # greatest depth toward the eye
print(*['%.3f'%c for c in best[1]])
