import re,subprocess,os,functools
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,capture_output=True,text=True).stdout.split()
S=set(fs)
def strip(t):
    t=re.sub(r'//.*','',t); t=re.sub(r'/\*.*?\*/','',t,flags=re.S)
    return t
@functools.cache
def text(f): return strip(open(f,encoding='utf-8').read())
@functools.cache
def declared(h):
    t=text(h)
    d=set()
    d|=set(re.findall(r'^\s*#define (\w+)',t,re.M))
    # strip forward declarations
    t2=t
    d|=set(re.findall(r'\b(?:class|struct|enum class|enum|union)\s+(?:QD_API\s+|QD_\w+\s+|alignas\(\w+\)\s+|\[\[\w+\]\]\s+)*(\w+)',t2))
    d|=set(re.findall(r'\busing\s+(\w+)\s*=',t2))
    d|=set(re.findall(r'\btypedef\b.*?(\w+);',t2))
    d|=set(re.findall(r'([A-Za-z_]\w*)\s*\(',t2))
    d|=set(re.findall(r'\b(k[A-Z]\w*)\b',t2))
    d|=set(re.findall(r'\boperator',t2))
    d|=set(re.findall(r'namespace (\w+)',t2))-{'Verifier','cadcam','misc','VerifierUtil','measures','MATH','SI','geom'}
    if 'operator' in d:
        d.discard('operator'); d.add('<op>')
    for e in re.findall(r'\benum\b[^;{]*\{([^}]*)\}',t2): d|=set(re.findall(r'\b([A-Za-z_]\w*)\b',e))
    d-=set('if for while switch return sizeof static_cast noexcept decltype assert const_cast'.split())
    return d
n=0
for f in fs:
    t=text(f)
    inc=re.findall(r'^#include "([^"]+)"',t,re.M)
    body=re.sub(r'^#include.*$','',t,flags=re.M)
    words=set(re.findall(r'\w+',body))
    for h in inc:
        if h not in S or h.endswith('.inc'): continue
        if f.endswith('.cpp') and os.path.basename(f)[:-4]==os.path.basename(h)[:-2]: continue
        d=declared(h)
        if not (d-{'<op>'})&words and len(re.findall(r'^#include',text(h),re.M))<len(text(h).split()):
            if not re.sub(r'^#(include|pragma).*$','',text(h),flags=re.M).strip(): continue  # umbrella header
            n+=1; print(f,h,'OP' if '<op>' in d else '')
print(n)
