import sys
from PIL import Image, ImageChops
A,B,out=sys.argv[1:4]; rows=[]
for n in sys.argv[4:]:
    a=Image.open(f'{A}/{n}.png').convert('RGB'); b=Image.open(f'{B}/{n}.png').convert('RGB')
    d=ImageChops.difference(a,b).convert('L').point(lambda v:255 if v>40 else 0)
    px=[(i%a.width,i//a.width) for i,v in enumerate(d.getdata()) if v]
    best=[]; used=set()
    for _ in range(2):
        rest=[p for p in px if p not in used]
        if not rest: break
        c=max(rest[::max(1,len(rest)//200)],key=lambda p:sum(abs(p[0]-q[0])<18 and abs(p[1]-q[1])<18 for q in rest))
        used|={q for q in rest if abs(c[0]-q[0])<25 and abs(c[1]-q[1])<25}
        best.append(c)
    r=25
    t=[im.crop((x-r,y-r,x+r,y+r)).resize((300,300),0) for x,y in best for im in (a,b)]
    print(n,best); rows.append(t)
o=Image.new('RGB',(4*305,len(rows)*305),'red')
for j,t in enumerate(rows):
    for i,x in enumerate(t): o.paste(x,(i*305,j*305))
o.save(out)
