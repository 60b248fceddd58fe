import sys,re,subprocess,collections
out=subprocess.run(['callgrind_annotate','--threshold=100','--auto=no']+sys.argv[2:]+[sys.argv[1]],capture_output=True,text=True).stdout
d=collections.Counter()
for l in out.splitlines():
    m=re.match(r'\s*([\d,]+) \([\s\d.]+%\)\s+(.*?):(.*)$',l)
    if not m: continue
    n=int(m[1].replace(',',''))
    s=m[3]; s=re.sub(r' \[.*\]$','',s); s=re.sub(r"'\d+$",'',s)
    d[s]+=n
for k,v in d.most_common(70): print('%8.1f %s'%(v/1e6,k[:230]))
