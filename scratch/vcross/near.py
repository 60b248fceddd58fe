import re,glob
# jobs whose cones have tips of 1 to 1.7 nails
out=[]
for d,prog in (('judgeNb','/tmp/judgeNb/prog'),('judgeMb','/tmp/judgeMb/prog'),('judgeL','/tmp/cmp/finL'),('judgeK','/tmp/cmp/finK'),('judgeJ','/tmp/cmp/finJ'),('judgeH','/tmp/cmp/finH'),('judgeG','/tmp/cmp/finG')):
    for f in glob.glob('/work/desk/%s/*.inc'%d):
        t=open(f).read()
        parts=re.split(r'\n\s*\{"(?=[a-z]\d)',t)
        for p in parts[1:]:
            name=p[:p.index('"')]
            n=re.search(r'h\.(?:Bar|Block|Stock|Board\w*|Turned\w*|Cylinder)\(([\d.]+)f?',p)
            if not n: continue
            n=float(n[1])
            tips=[float(x) for x in re.findall(r'Cone\(([\d.]+)',p)]
            if any(0.98<=x/n<=1.7 for x in tips): print(prog,name,n,[x for x in tips if 0.98<=x/n<=1.7])
