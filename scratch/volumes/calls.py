import re,sys
names={};fn=None;calls={};pend=None
for l in open(sys.argv[1]):
    m=re.match(r'(c?fn)=\((\d+)\)(?: (.*))?$',l.rstrip())
    if m:
        if m[3]: names[m[2]]=m[3]
        if m[1]=='fn': fn=m[2]
        else: cfn=m[2]
    elif l.startswith('calls='): pend=(fn,cfn,int(l[6:].split()[0]))
    elif pend:
        a=calls.setdefault(pend[:2],[0,0]); a[0]+=pend[2]; a[1]+=int(l.split()[1]); pend=None
for (f,c),(n,i) in sorted(calls.items(),key=lambda x:-x[1][1]):
    if re.search(sys.argv[2],names[c]): print(n,round(i/1e6,1),names[c][:100],'<-',names[f][:100])
