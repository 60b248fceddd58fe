import re,sys
ends={};cur=None
for l in open(sys.argv[1]):
    m=re.match(r'NAIL (\d) exit (\d) angle (\S+) r (\S+) z (\S+) normal out (\S+) z (\S+) data (\d+)',l)
    if m:
        cur=tuple(map(float,m.groups())); ends[cur]=[]; continue
    if cur and l.strip(): ends[cur].append(l.strip())
for (b,e,a,r,z,no,nz,d),t in sorted(ends.items(),key=lambda x:x[0][2]):
    if eval(sys.argv[2]):
        print('%7.1f nail %d r %.3f z %.3f n %.2f,%.2f d%d | %s'%(a,b,r,z,no,nz,d,' | '.join(t)))
