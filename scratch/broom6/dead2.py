import re,os
seen=set()
for l in open('../dead.txt').read().split('\n')[1:]:
    p=l.split(' ',2)
    if len(p)<3: continue
    size,obj,name=p
    src=obj[:-2]
    if not os.path.exists(src): continue
    base=re.sub(r'\(.*','',name)
    parts=base.split('::')
    fn=parts[-1]
    if fn.startswith('~') or (len(parts)>1 and parts[-2]==fn) or 'thunk' in name or 'operator' in name: continue
    t=open(src).read()
    n=len(re.findall(r'\b'+re.escape(fn)+r'\b',t))
    if n<=1 and (src,name) not in seen:
        seen.add((src,name)); print(size,src,name[:150])
