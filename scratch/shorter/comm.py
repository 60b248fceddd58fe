import re
fs=open('/tmp/shr/list').read().split()
stop=set('a an the of in on at to for by with and or is are be it its that this which what as from has have not no none does do when where how one each all only their they them there than then if so but was were into out up'.split())
def stem(w):
    w=w.lower()
    for s in('ing','ed','es','s','er','ers','ly'):
        if w.endswith(s) and len(w)-len(s)>=3: w=w[:-len(s)]; break
    return w[:5]
def words(t): return [stem(w) for w in re.findall(r'[A-Za-z]+',re.sub(r'([a-z])([A-Z])',r'\1 \2',t)) if w.lower() not in stop]
rows=[]
for f in fs:
    if re.match('(foundation|geometry2d|qdverifiermath|qdVerifierGeom|platform)/',f): continue
    L=open('/work/shorter/'+f,encoding='utf-8').read().split('\n')
    i=0
    while i<len(L):
        if re.match(r'\s*//',L[i]):
            j=i
            while j<len(L) and re.match(r'\s*//',L[j]): j+=1
            c=' '.join(re.sub(r'^\s*/+<?','',x) for x in L[i:j])
            d=' '.join(x.strip() for x in L[j:j+2])
            cw=words(c); dw=set(words(d))
            if cw and j-i<=2:
                s=sum(w in dw for w in cw)/len(cw)
                rows.append((s,j-i,f,i+1,c.strip(),L[j].strip() if j<len(L) else ''))
            i=j
        else: i+=1
rows.sort(reverse=True)
print(len(rows))
for r in rows[:170]: print('%.2f %d %s:%d | %s | %s'%(r[0],r[1],r[2].split('/')[-1],r[3],r[4][:150],r[5][:110]))
