import re,collections
fs=open('/tmp/shr/list').read().split()
by=collections.defaultdict(list)
for f in fs:
    t=open('/work/shorter/'+f,encoding='utf-8').read()
    for m in re.finditer(r'\b(struct|class) (\w+)[^;{()]*\{',t):
        # body
        d=1;i=m.end()
        while d and i<len(t):
            d+= (t[i]=='{')-(t[i]=='}'); i+=1
        b=t[m.end():i-1]
        # strip nested braces
        s='';d=0
        for c in b:
            if c=='{': d+=1; continue
            if c=='}': d-=1; continue
            if d==0: s+=c
        fields=re.findall(r'^\s*((?:const |mutable |std::|[\w:<>,\*& ]+?))\s+(\w+)(?:\s*=\s*[^;]+)?;',re.sub(r'//.*','',s),re.M)
        fields=[(a.strip(),n) for a,n in fields if a.strip() not in('return','using','friend','typedef','static constexpr') and 'using' not in a and not a.startswith('static') and not a.startswith('struct') and not a.startswith('class') and not a.startswith('friend')]
        if len(fields)>=2:
            key=tuple(sorted(re.sub(r'\bconst\b|&|cadcam::|math::|geom::|util::|misc::|\s','',a) for a,n in fields))
            by[key].append((f+':'+m.group(2),[n for a,n in fields]))
for k,v in sorted(by.items(),key=lambda x:-len(x[0])):
    if len(v)>1 and len(k)>=2:
        print(k); 
        for x in v: print('    ',x)
