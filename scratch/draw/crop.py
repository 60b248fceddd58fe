import sys
from PIL import Image
# crop.py OUT SCALE [FILE X Y R]...
out,s=sys.argv[1],int(sys.argv[2]); t=[]
a=sys.argv[3:]
for i in range(0,len(a),4):
    im=Image.open(a[i]).convert('RGB'); x,y,r=map(int,a[i+1:i+4])
    t.append(im.crop((x-r,y-r,x+r,y+r)).resize((2*r*s,2*r*s),Image.NEAREST))
w=sum(i.width for i in t)+5*len(t); h=max(i.height for i in t)
o=Image.new('RGB',(w,h),'white'); x=0
for i in t: o.paste(i,(x,0)); x+=i.width+5
o.save(out)
