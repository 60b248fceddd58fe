import sys,collections
d=collections.OrderedDict()
for f in sys.argv[1:]:
    for l in open(f):
        w=l.split()
        if len(w)<5: d.setdefault(w[1],[]).append((w[0],'threw')); continue
        d.setdefault(w[1],[]).append((w[0],int(w[2]),int(w[3]),int(w[4])))
rules={l.split('\t')[0]:l.rstrip('\n').split('\t')[1:] for l in open('/tmp/fw/rules.txt')}
for s,r in sorted(d.items(),key=lambda x:sum(1 for q in x[1] if len(q)<4 or q[2]+q[3]>0)):
    bad=[q for q in r if len(q)<4 or q[2]+q[3]>0]
    t=rules.get(s.split('+')[0],['','',''])
    print(s,f'{len(bad)}/{len(r)}',' '.join(f'{q[0]}:{q[2]}/{q[3]}' if len(q)==4 else f'{q[0]}:threw' for q in bad[:7]),'|',t[0].split('/')[-1],t[-1][:70])
