import re,subprocess,os,sys
root=sys.argv[1]+'/'
files=subprocess.run(['git','ls-files'],cwd=root,capture_output=True,text=True).stdout.split()
files=[f for f in files if re.search(r'\.(h|cpp|inc)$',f)]
prod=[f for f in files if not re.match(r'(tests|benchmarks|examples)/',f)]
txt={f:open(root+f,errors='replace').read() for f in prod}
def strip(t):
    t=re.sub(r'//.*','',t); t=re.sub(r'/\*.*?\*/','',t,flags=re.S); return t
code={f:strip(t) for f,t in txt.items()}
body={f:re.sub(r'^\s*#include.*$','',c,flags=re.M) for f,c in code.items()}
words={f:set(re.findall(r'[A-Za-z_]\w+',c)) for f,c in body.items()}
KW=set('class struct enum namespace template typename const constexpr return public private protected virtual override final void bool int float double char auto static inline using operator std size_t vector string include pragma once explicit default delete friend noexcept this if else for while switch case true false nullptr'.split())
def decls(h):
    c=body[h]
    s=set()
    for m in re.finditer(r'\b(?:class|struct|enum(?:\s+class)?|union)\s+(?:QD_API\s+)?(\w+)(?!\s*;)',c): s.add(m[1])
    s|=set(re.findall(r'\busing\s+(\w+)\s*=',c)); s|=set(re.findall(r'\b(\w+)\s*\(',c)); s|=set(re.findall(r'\b(\w+)\s*(?:=|\{|;|,)',c)); s|=set(re.findall(r'#define\s+(\w+)',txt[h]))
    return s-KW
D={h:decls(h) for h in prod if h.endswith('.h') or h.endswith('.inc')}
INC={f:re.findall(r'#include "([^"]+)"',code[f]) for f in prod}
for f in prod:
    for h in INC[f]:
        if h not in D: continue
        stem=os.path.splitext(os.path.basename(h))[0]
        if os.path.splitext(f)[0].split('/')[-1]==stem: continue
        if not (D[h]&words[f]):
            # does h itself include things that f needs? mark
            print(('I' if INC[h] else '-'),f,h)
