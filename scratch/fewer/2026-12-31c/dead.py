import subprocess,re,collections,os,sys
os.chdir('/work/fewer/build/release')
objs=subprocess.run("find CMakeFiles -name '*.cpp.o' -not -path '*_tests.dir*' -not -path '*/tests/*' -not -path '*/benchmarks/*' -not -path '*/examples/*'",shell=True,capture_output=True,text=True).stdout.split()
out=subprocess.run(['nm','-A','--']+objs,capture_output=True,text=True).stdout
und=set(); de={}
weak=set()
for l in out.splitlines():
    f,_,r=l.partition(':')
    w=r.split()
    if w[-2]=='U': und.add(w[-1])
    elif w[-2]=='T': de[w[-1]]=f
dead=[(s,f) for s,f in de.items() if s not in und]
names=subprocess.run(['c++filt'],input='\n'.join(s for s,_ in dead),capture_output=True,text=True).stdout.splitlines()
src={}
for (s,f),n in zip(dead,names):
    m=re.search(r'(~?\w+)(\[abi[^\]]*\])?\(',n.replace('(anonymous namespace)::',''))
    if not m: continue
    name=m[1]
    p='/work/fewer/'+f.split('.dir/')[1][:-2]
    if not os.path.exists(p): continue
    if p not in src: src[p]=re.sub(r'//[^\n]*','',open(p).read())
    c=len(re.findall(r'(?<![\w~])%s\b'%re.escape(name),src[p]))
    if c<=1: print(p[12:],n[:140])
