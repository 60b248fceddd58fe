import re,subprocess
fs=open('/tmp/shr/list').read().split()
out=[]
for f in fs:
    L=open('/work/shorter/'+f,encoding='utf-8').read().split('\n')
    for i,l in enumerate(L):
        m=re.match(r'(\s+)for \(',l)
        if not m: continue
        ind=m.group(1)
        j=i+1
        while j<len(L) and (L[j].startswith(ind+' ') or L[j]==ind+'{' ): j+=1
        if L[j]==ind+'}': j+=1
        body=' '.join(x.strip() for x in L[i:j])
        nxt=L[j].strip() if j<len(L) else ''
        if re.match(r'return (true|false);',nxt) and re.search(r'return (true|false);\s*}?\s*$',body) and j-i<=8:
            out.append((f,i+1,j+1,'anyall'))
        elif re.search(r'\) \w+ \+= [^;]+;$',body) and j-i<=3: out.append((f,i+1,j,'sum: '+body[:140]))
        elif re.search(r'push_back\([^;]*\);\s*}?$',body) and j-i<=4 and body.count(';')==1: out.append((f,i+1,j,'push: '+body[:170]))
        elif re.search(r'break;\s*}?$',body): out.append((f,i+1,j,'brk: '+body[:170]))
for o in out: print(*o)
