# lost.py DUMP REPLAY-TEXT [LEAST]: long lines that aren't drawn, joined; with what ends beside them
import sys,struct,collections
f=open(sys.argv[1],'rb'); least=float(sys.argv[3]) if len(sys.argv)>3 else .8; seen={}; recs=[]
drawn=set()
for l in open(sys.argv[2]):
    p=l.split()
    if p[1]!='sure': drawn.add((p[1],p[2]))
def key(s): return tuple(','.join('%.9g'%c for c in e) for e in (s[:3],s[3:6]))
while True:
    h=f.read(24)
    if len(h)<24: break
    n,first,count=struct.unpack('3Q',h); f.read(28); d=f.read(76*n)
    for i in range(first,first+count):
        s=struct.unpack_from('<6f2fI6f8B2f',d,76*i); seen[s[:6]]=s
S=list(seen.values()); at=collections.defaultdict(list)
for i,s in enumerate(S): at[s[:3]].append(i); at[s[3:6]].append(i)
done=set(); out=[]
for i in range(len(S)):
    if i in done: continue
    ids=[i]; done.add(i); ends=[]
    for e in (S[i][:3],S[i][3:6]):
        j=i
        while len(at[e])==2:
            k=[a for a in at[e] if a!=j]
            if not k or k[0] in done: break
            j=k[0]; done.add(j); ids.append(j); e=S[j][3:6] if S[j][:3]==e else S[j][:3]
        ends.append((tuple(round(c,2) for c in e),len(at[e]),[round(S[k][7],2) for k in at[e] if k!=j]))
    L=sum(S[k][6] for k in ids); W=sum(S[k][6]*S[k][7] for k in ids); D=sum(S[k][6] for k in ids if key(S[k]) in drawn)
    out.append((L,W,D,ends,min(S[k][7] for k in ids),max(S[k][7] for k in ids),sum(S[k][8]&1 for k in ids),len(ids)))
out.sort(reverse=True)
print(len(out),'lines', sum(o[2]<o[0]/2 for o in out),'not drawn')
for o in out:
    if o[0]>least and o[2]<o[0]/2: print('len %.2f w %.2f sharp %.2f..%.2f hollow %d/%d'%(o[0],o[1],o[4],o[5],o[6],o[7]),o[3])
print('--- faint')
import itertools
fa=collections.Counter()
for i,s in enumerate(S):
    for e in (s[:3],s[3:6]):
        o=[k for k in at[e] if k!=i]
        if len(at[e])==3 and s[7]<.2 and s[7]<.6*max(S[k][7] for k in o) and min(S[k][7] for k in o)>.9*max(S[k][7] for k in o) and e[2]>9.55:
            # walk to the other end
            j=i; x=s[3:6] if e==s[:3] else s[:3]; n=1
            while len(at[x])==2 and n<50:
                j=[a for a in at[x] if a!=j][0]; x=S[j][3:6] if S[j][:3]==x else S[j][:3]; n+=1
            t=(len(at[x]),tuple(sorted(round(S[k][7],1) for k in at[x] if k!=j)),round(x[2],1))
            fa[t]+=1
            if fa[t]<3: print(t,[round(c,2) for c in e],[round(c,2) for c in x],n,round(s[7],2),round(S[j][7],2))
for t,n in fa.most_common(20): print(n,t)
