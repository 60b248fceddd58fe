# ins.py ROOT FILE...: puts Rule(id, neutral, condition) around every part of every condition; the list goes to ROOT/../rules.txt
import re,sys
root=sys.argv[1]; out=[]; nid=[0]
def mask(s):
    r=list(s); i=0
    while i<len(s):
        if s.startswith('//',i):
            while i<len(s) and s[i]!='\n': r[i]=' '; i+=1
        elif s.startswith('/*',i):
            e=s.index('*/',i)+2
            for k in range(i,e):
                if r[k]!='\n': r[k]=' '
            i=e
        elif s[i]=='"' or (s[i]=="'" and not (s[i-1].isdigit() and s[i+1].isdigit())):
            q=s[i]; i+=1
            while s[i]!=q:
                if s[i]=='\\': r[i]='x'; i+=1
                r[i]='x'; i+=1
            i+=1
        else: i+=1
    return ''.join(r)
O='([{'; C=')]}'
def close(m,i):
    d=0
    while True:
        if m[i] in O: d+=1
        elif m[i] in C:
            d-=1
            if d==0: return i
        i+=1
def top(m,a,b,op):
    r=[];d=0;i=a
    while i<b:
        if m[i] in O: d+=1
        elif m[i] in C: d-=1
        elif d==0 and m.startswith(op,i): r.append(i); i+=len(op); continue
        i+=1
    return r
def strip(m,a,b):
    while a<b and m[a].isspace(): a+=1
    while b>a and m[b-1].isspace(): b-=1
    return a,b
def do(s,m,edits,f,a,b,neutral,whole):
    a,b=strip(m,a,b)
    if a>=b: return
    if whole is not None:
        add(s,edits,f,a,b,whole)
    if top(m,a,b,'?'): return # its parts belong to the sides
    for op,n in (('||','false'),('&&','true')):
        t=top(m,a,b,op)
        if t:
            cuts=[a]+[x for p in t for x in (p,p+2)]+[b]
            for k in range(0,len(cuts),2):
                x,y=strip(m,cuts[k],cuts[k+1])
                do(s,m,edits,f,x,y,n,n)
            return
    if m[a]=='!' and m[a+1]=='(' and close(m,a+1)==b-1: do(s,m,edits,f,a+2,b-1,None,None)
    elif m[a]=='(' and close(m,a)==b-1: do(s,m,edits,f,a+1,b-1,None,None)
def add(s,edits,f,a,b,n):
    nid[0]+=1; i=nid[0]
    edits.append((a,b,i,n)); out.append(f"{i}\t{f}:{s.count(chr(10),0,a)+1}\t{n}\t{' '.join(s[a:b].split())}")
for f in sys.argv[2:]:
    s=open(root+'/'+f).read(); m=mask(s); edits=[]
    for w in re.finditer(r'\b(if|while)\s*\(',m):
        o=w.end()-1; e=close(m,o); a=o+1
        t=top(m,a,e,';')
        if t: a=t[-1]+1
        if re.match(r'\s*(const\s+)?[\w:<>]+(\s*[*&]+\s*|\s+)(const\s+)?\w+\s*=[^=]',m[a:e]): continue
        do(s,m,edits,f,a,e,None,'false' if w.group(1)=='if' else None)
    for w in re.finditer(r'\breturn\b|\bconst (?:bool|auto|float|double|Point|std::size_t|int)\s+\w+\s*=',m):
        a=w.end(); b=a;d=0
        while not (m[b]==';' and d==0):
            if m[b] in O:d+=1
            elif m[b] in C:d-=1
            if d<0: break
            b+=1
        if d<0: continue
        q=top(m,a,b,'?')
        if q: do(s,m,edits,f,a,q[0],None,'false')
        elif top(m,a,b,'||') or (top(m,a,b,'&&') ): do(s,m,edits,f,a,b,None,None)
    ins=[]
    for a,b,i,n in edits:
        ins.append((a,1,-b,-0,i,f'RuleOf::Rule({i}, {n}, bool(')); ins.append((b,0,-a,0,-i,'))'))
    # at one place: closings (inner first) before openings (outer first)
    ins.sort()
    r=[];p=0
    for x in ins: r.append(s[p:x[0]]); r.append(x[5]); p=x[0]
    r.append(s[p:])
    open(root+'/'+f,'w').write('#include "/tmp/fw/rule.h"\n'+''.join(r))
open(root+'/../rules.txt','w').write('\n'.join(out)+'\n'); print(nid[0])
