import subprocess,math,sys
F={'A76':(230,74,14),'A77':(160,90,34),'A84':(160,104,32),'A136':(140,140,18),'A148':(150,170,24)}
Bar={'B155':(18,14,1),'B159':(45,36,.9)}
def view(j):
    if j in F:
        x,y,z=F[j]; return (x/2,y/2,z/2,0.85*math.hypot(x,y,z))
    r,l,m=Bar[j]; return (0,0,l/2,0.85*math.hypot(2*r,2*r,l)*1.15*m)
def near(j,px,py,t=8):
    c=view(j)
    return subprocess.run(['/work/desk/calmer/near',j,','.join(map(str,c))+',-50,30',str(px),str(py),str(t)],capture_output=True,text=True).stdout.strip()
P=[('A77',552,351),('A77',557,507),('A84',517,297),('A84',912,347),('A136',622,346),('A136',622,529),('A148',843,563),('A148',542,445),('A76',479,542),('B155',477,661),('B159',589,497)]
if __name__=='__main__':
    for p in P: print(near(*p,float(sys.argv[1]) if len(sys.argv)>1 else 8))
