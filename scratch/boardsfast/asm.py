# asm.py PROFILE(dump-instr) BINARY FUNCTION-REGEX: instructions with counts (k)
import sys,re,collections,subprocess
names={}
def nm(s,d):
    m=re.match(r'\((\d+)\)(?: (.*))?$',s)
    if m[2]: d[m[1]]=m[2]
    return d.get(m[1],m[1])
c=collections.Counter(); fn='';addr=0;skip=False
for l in open(sys.argv[1]):
    l=l.rstrip()
    if l.startswith('fn='): fn=nm(l[3:],names)
    elif l.startswith('cfn='): nm(l[4:],names)
    elif l.startswith('calls='): skip=True
    elif l and (l[0] in '+-*' or l[0].isdigit()):
        p=l.split(); a=p[0]
        addr = addr if a=='*' else addr+int(a) if a[0]=='+' else addr-int(a[1:]) if a[0]=='-' else int(a,16)
        if skip: skip=False; continue
        if re.search(sys.argv[3],fn) and len(p)>2: c[addr]+=int(p[2])
lo,hi=min(c),max(c)
out=subprocess.run(['objdump','-d','-C','--no-show-raw-insn',f'--start-address={lo}',f'--stop-address={hi+16}',sys.argv[2]],capture_output=True,text=True).stdout
prev=0
for l in out.split('\n'):
    m=re.match(r'\s*([0-9a-f]+):\s+(.*)',l)
    if not m: continue
    a=int(m[1],16); n=c.get(a,0)
    if n>float(sys.argv[4])*1000: print("%8.0f %x %s"%(n/1e3,a,m[2][:100]))
