import sys,re,collections
names={};c=collections.Counter();ins=collections.Counter();fn='';cf='';nxt=False
def nm(s):
    m=re.match(r'\((\d+)\)(?: (.*))?$',s)
    if m[2]: names[m[1]]=m[2]
    return names.get(m[1],m[1])
for l in open(sys.argv[1]):
    l=l.rstrip()
    if l.startswith('fn='): fn=nm(l[3:])
    elif l.startswith('cfn='): cf=nm(l[4:])
    elif l.startswith('calls='): n=int(l[6:].split()[0]); nxt=True
    elif nxt:
        nxt=False
        if re.search(sys.argv[2],cf): c[fn,cf[:40]]+=n; ins[fn,cf[:40]]+=int(l.split()[1])
for (k,g),v in c.most_common(15): print(v, ins[k,g]//10**6, g, '<-', re.sub(r'Verifier::','',k)[:140])
