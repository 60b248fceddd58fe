import re,sys
ends={}
cur=None
for l in open(sys.argv[1]):
    m=re.match(r'NAIL (\d) exit (\d) angle (\S+) r (\S+) z (\S+) normal out (\S+) z (\S+) data (\d+)',l)
    if m:
        b,e=int(m[1]),int(m[2]); a,r,z,no,nz=map(float,m.groups()[2:7]); cur=(b,e,a,r,z,no,nz); ends.setdefault(cur,[]); ends[cur]=[]; continue
    if cur and l.strip(): ends[cur].append(l.strip())
def kind(no,nz):
    if nz>0.99: return 'face'
    if abs(nz)<0.05 and no>0.9: return 'root'
    if abs(nz-0.707)<0.02: return 'cham'
    if nz<-0.5: return 'UPfl'
    if nz>0.8: return 'lowf'
    return 'n%.2f,%.2f'%(no,nz)
rows=[]
for (b,e,a,r,z,no,nz),t in ends.items():
    if z<19.2 or (r<5.5): continue
    k=kind(no,nz)
    if k in('lowf','face') and not any('MOVED' in x for x in t): continue
    mv=[x for x in t if 'MOVED' in x]
    if mv:
        m=re.match(r'MOVED r (\S+) z (\S+) normal out (\S+) z (\S+)',mv[0]); s='-> r %s z %s %s'%(m[1],m[2],kind(float(m[3]),float(m[4])))
    else: s='stays'
    w=[x for x in t if 'width' in x or 'none' in x]
    rows.append((a,b,k,r,z,s,re.sub(r'\[[^]]*\] \d+','',w[0]) if w else ''))
for x in sorted(rows): print('%7.1f nail %d %-10s r %.3f z %.3f %-36s %s'%x)
