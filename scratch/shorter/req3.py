import re,json
fs=open('/tmp/shr/list').read().split()
out=[]
for f in fs:
    L=open('/work/shorter/'+f,encoding='utf-8').read().split('\n')
    i=0
    while i<len(L):
        m=re.match(r'(\s+)(else )?if \((.*)$',L[i])
        if m and not m.group(2):
            # gather condition lines until balanced
            j=i; s=L[i].strip()
            while s.count('(')!=s.count(')') and j+1<len(L) and j-i<6:
                j+=1; s+=' '+L[j].strip()
            if re.match(r'if \(.*\)$',s) and j+1<len(L) and re.match(r'\s+(misc::)?ThrowException\(',L[j+1]):
                k=j+1
                while not re.search(r';\s*(//.*)?$',L[k]): k+=1
                nxt=L[k+1].strip() if k+1<len(L) else ''
                arg=' '.join(x.strip() for x in L[j+1:k+1])
                if not nxt.startswith('else') :
                    out.append(dict(f=f,i=i,k=k,ind=m.group(1),cond=s[4:-1],arg=re.sub(r'^(misc::)?ThrowException\(','',arg)))
                i=k
        i+=1
json.dump(out,open('/tmp/shr/req.json','w'))
for n,o in enumerate(out): print(n,o['f'].split('/')[-1],o['k']-o['i']+1,'|',o['cond'][:160],'|',o['arg'][:50])
