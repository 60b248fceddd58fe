import re
fs=open('/tmp/shr/list').read().split()
n=0
for f in fs:
    L=open('/work/shorter/'+f,encoding='utf-8').read().split('\n')
    for i,l in enumerate(L):
        m=re.match(r'\s+(?:const )?(?:std::vector<.*>|auto|[\w:]+) (\w+)(\(.*\))?;$',l)
        if not m: continue
        v=m.group(1)
        j=i+1
        if j<len(L) and re.match(r'\s+%s\.reserve'%v,L[j]): j+=1
        if j<len(L) and re.match(r'\s+for \(.* : .*\)$',L[j]) and j+1<len(L) and re.match(r'\s+%s\.(push_back|emplace_back)\('%v,L[j+1]):
            k=j+1
            while not L[k].rstrip().endswith(';'): k+=1
            nx=L[k+1].strip()
            n+=1
            print(f"{f.replace('qdVerifierCore/','')}:{i+1} {k-i+1} {'RET' if nx=='return %s;'%v else ''} {l.strip()} | {L[j].strip()} | {' '.join(x.strip() for x in L[j+1:k+1])[:100]}")
print(n)
