#!/usr/bin/env python3
# nv.py JOB PX PY [TIMES=8]: the near view of a pixel of the job's first view (reads the stock from the job's source)
import re,sys,glob,math,subprocess
def source(j):
    n=int(j[1:]); m='f' if j[0]=='A' else 'b'
    k='T' if n<=100 else 'U' if n<=125 else 'V' if n<=140 else 'W' if n<=155 else 'X' if n<=170 else 'Y' if n<=185 else 'Z' if n<=200 else '2'
    fs=glob.glob(f'/work/desk/judge{k}{m}/*.inc')+glob.glob(f'/work/desk/judge{k}{m}/*.cpp')
    if k=='Y': fs+=glob.glob('/work/desk/judgeY?/*.inc')+glob.glob('/work/desk/judgeY?/*.cpp')
    for f in fs:
        s=open(f).read(); i=s.find('{"'+j+'"')
        if i>=0:
            e=re.search(r'\n    \{"[AB]\d+"',s[i+5:]); return s[i:i+5+e.start()] if e else s[i:]
def num(t,b):
    names={}
    for a in re.finditer(r'\b(\w+) = ([^,;(){}]+)(?=[,;])',b):
        names.setdefault(a[1],a[2])
    def ev(t,d=0):
        t=re.sub(r'(?<=[\d.])f\b','',t.strip())
        t=re.sub(r'\b[A-Za-z_]\w*',lambda m:f'({ev(names[m[0]],d+1)})' if m[0] in names and d<6 else m[0],t)
        return eval(t,{'std':None})
    return ev(t)
def view(j):
    b=source(j); m=re.search(r'\b(Field|Block|Bar)\(',b); i=m.end(); d=1; k=i
    while d: d+={'(':1,')':-1}.get(b[k],0); k+=1
    a=b[i:k-1]
    ext=[x for x in re.findall(r'view[^;]*;|Look\([^;]*;',b)]
    if m[1]=='Bar':
        p=a.split(','); r,l=num(p[1],b),num(p[2],b); v=[0,0,l/2,0.85*math.hypot(2*r,2*r,l)*1.15]
    else:
        q=re.findall(r'\{([^{}]*)\}',a); B=[num(x,b) for x in q[0].split(',')]; A=[num(x,b) for x in q[1].split(',')] if len(q)>1 and q[1].strip() else [0,0,0]
        v=[(x+y)/2 for x,y in zip(A,B)]+[0.85*math.dist(A,B)]
    return v,ext
if __name__=='__main__':
    j,x,y=sys.argv[1:4]; v,ext=view(j)
    for e in ext:
        m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
        if m: v[3]*=float(m[1])
    print(subprocess.run(['/work/desk/calmer/near',j,','.join(f'{c:.4f}' for c in v)+',-50,30',x,y]+sys.argv[4:5],capture_output=True,text=True).stdout.strip(),*[e for e in ext if 'extent *=' not in e])
