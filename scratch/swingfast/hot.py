# hot.py PROFILE BINARY FUNCTION [MIN]: executed instructions of a function with counts
import sys,re,collections,subprocess
names={};c=collections.Counter();fn='';skip=False
def nm(s,d=names):
    m=re.match(r'\((\d+)\)(?: (.*))?$',s)
    if m[2]: d[m[1]]=m[2]
    return d.get(m[1],m[1])
addr=0
for l in open(sys.argv[1]):
    l=l.rstrip()
    if l.startswith('fn='): fn=nm(l[3:])
    elif l.startswith('cfn='): nm(l[4:])
    elif l.startswith('calls='): skip=True
    elif l and (l[0] in '+-*' or l[0].isdigit()):
        p=l.split()
        a=p[0]
        addr = addr if a=='*' else addr+int(a,0) if a[0] in '+-' else int(a,0)
        if skip: skip=False; continue
        if re.search(sys.argv[3],fn) and len(p)>2: c[addr]+=int(p[2])
lo,hi=min(c),max(c)
o=subprocess.run(["objdump","-d","--no-show-raw-insn","-M","intel",f"--start-address={lo}",f"--stop-address={hi+8}",sys.argv[2]],capture_output=True,text=True).stdout
m=int(sys.argv[4]) if len(sys.argv)>4 else 1
gap=False
for l in o.split("\n"):
    x=re.match(r"\s*([0-9a-f]+):\s+(.*)",l)
    if not x: continue
    n=c.get(int(x[1],16),0)
    if n>=m: print("%9d %s %s"%(n,x[1],x[2])); gap=False
    elif not gap: print("      ..."); gap=True
