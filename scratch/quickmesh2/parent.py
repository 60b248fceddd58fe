import sys,re,subprocess,collections
exec(open('/work/desk/quickmesh2/child.py').read().split("c=collections")[0].replace("sys.argv[2]","X"))
c=collections.Counter()
for l in L:
    fr=[y for a in l for y in n.get(a,[(a.split('/')[-1].split('+')[0],'')])]
    i=[k for k,y in enumerate(fr) if sys.argv[2] in y[0]]
    if i: c[' < '.join(f"{y[0][:45]} {y[1]}" for y in fr[i[-1]+1:i[-1]+7])]+=1
for k,v in c.most_common(8): print("%5.1f%% %s"%(100*v/len(L),k))
