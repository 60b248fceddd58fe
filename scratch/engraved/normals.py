import sys,re,math,collections
ends={}
for l in open('raw.txt'):
    m=re.match(r'  raw (\d) (\S+) (\S+) (\S+) n (\S+) (\S+) (\S+) move (\S+)',l)
    if m:
        a=int(m[1]); p=tuple(map(float,m.groups()[1:4])); n=tuple(map(float,m.groups()[4:7]))
        ends[(a,)+p]=(n,m[8])
print(len(ends))
by=collections.defaultdict(dict)
sp=float(sys.argv[1])
for k,(n,mv) in ends.items():
    a=k[0]; p=k[1:]
    i=round(p[(a+1)%3]/sp,0); j=round(p[(a+2)%3]/sp,0)
    by[a].setdefault((i,j),[]).append((p[a],n,mv,p))
bad=0;tot=0
hist=collections.Counter()
for a in by:
    for (i,j),es in by[a].items():
        for h,n,mv,p in es:
            na=n[a]
            if abs(na)<0.35 or mv=='0': continue
            g=[]
            for di,dj in ((1,0),(0,1)):
                s=[]
                for sgn in (1,-1):
                    c=[e for e in by[a].get((i+sgn*di,j+sgn*dj),[]) if abs(e[0]-h)<2.5*sp and e[1][a]*na>0 and e[2]!='0']
                    if c:
                        e=min(c,key=lambda e:abs(e[0]-h)); s.append((e[0]-h)*sgn)
                g.append(s)
            if len(g[0])<2 or len(g[1])<2: continue
            # predicted slopes from normal
            e=0
            for s,t in zip(g,((a+1)%3,(a+2)%3)):
                pr=-n[t]/na*sp
                lo,hi=min(s),max(s)
                e=max(e,max(lo-pr,pr-hi,0))
            tot+=1
            d=round(e/sp,1)
            hist[d]+=1
            if d>=0.2 and bad<60:
                bad+=1; print(a,p,n,mv,'slopes',[[round(x/sp,2) for x in s] for s in g],'pred',[round(-n[t]/na,2) for t in ((a+1)%3,(a+2)%3)])
print(tot,sorted(hist.items()))
