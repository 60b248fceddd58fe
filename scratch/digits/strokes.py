# strokes.py FILE x0 y0 x1 y1: recorded strokes (see ../strokes) in a window, joined to lines, with what they weigh
import sys,struct
f=open(sys.argv[1],'rb'); x0,y0,x1,y1=map(float,sys.argv[2:6]); seen={}
while True:
    h=f.read(24)
    if len(h)<24: break
    n,first,count=struct.unpack('3Q',h); f.read(28); d=f.read(76*n)
    for i in range(first,first+count):
        s=struct.unpack_from('<6f2fI6f8B2f',d,76*i)
        if x0<=s[0]<=x1 and y0<=s[1]<=y1: seen[s[:6]]=s
import collections
at=collections.defaultdict(list)
S=list(seen.values())
for i,s in enumerate(S): at[s[:3]].append(i); at[s[3:6]].append(i)
done=set()
for i in range(len(S)):
    if i in done: continue
    ids=[i]; done.add(i); ends=[]
    for e in (S[i][:3],S[i][3:6]):
        j=i
        while len(at[e])==2:
            k=[a for a in at[e] if a!=j]
            if not k or k[0] in done: break
            j=k[0]; done.add(j); ids.append(j); e=S[j][3:6] if S[j][:3]==e else S[j][:3]
        ends.append((tuple(round(c,2) for c in e),len(at[e])))
    L=sum(S[k][6] for k in ids); W=sum(S[k][6]*S[k][7] for k in ids)
    print('%3d strokes length %.2f weight %.3f hollow %d  %s - %s  sharp %.2f..%.2f'%(len(ids),L,W,sum(S[k][8]&1 for k in ids),ends[0],ends[1],min(S[k][7] for k in ids),max(S[k][7] for k in ids)))
