import re,sys
def rd(f):
    d={}
    for l in open(f,errors='replace'):
        m=re.match(r'\s*([\d,]+)\s*\(\s*[\d.]+%\)\s+(.*)',l)
        if m and '=>' not in m[2]:
            n=re.sub(r' \[.*','',m[2]); n=re.sub(r'^\S*?(\.cpp|\.h|\.inc|\?\?\?|\.c|/[a-z_0-9]+):(?!:)','',n)
            d[n]=d.get(n,0)+int(m[1].replace(',',''))
    return d
a,b=rd(sys.argv[1]),rd(sys.argv[2])
for k in sorted(set(a)|set(b),key=lambda k:-abs(a.get(k,0)-b.get(k,0)))[:16]: print(f"{(b.get(k,0)-a.get(k,0))/1e6:8.1f} {k[:200]}")
