import re,subprocess,glob,collections,os
os.chdir('/work/shorter')
spec=collections.Counter()
for s in glob.glob('/work/shared/names*.md'): spec.update(re.findall(r'\w+',open(s,encoding='utf-8').read()))
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,capture_output=True,text=True).stdout.split()
cnt=collections.Counter(); 
for f in fs:
    t=re.sub(r'//.*','',open(f,encoding='utf-8').read()); cnt.update(re.findall(r'\w+',t))
seen=set()
for l in open('/tmp/shr/never.txt'):
    n,loc,name=l.rstrip('\n').split(' ',2)
    f=loc.rsplit(':',1)[0]
    if re.search('triangulation|rendering|^api|diagnostics|lambda',f+name) : continue
    m=re.search(r'(~?\w+)(<[^()]*>)?\(',re.sub(r'\(anonymous namespace\)','anon',name))
    if not m: continue
    w=m.group(1)
    if (f,w) in seen: continue
    seen.add((f,w))
    print(cnt[w],spec[w],n,loc.replace('qdVerifierCore/',''),name[:110])
