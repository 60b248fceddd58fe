#!/usr/bin/env bash
# found.sh FILE...: findings of the sanitizers in these outputs, once per place
python3 - "$@" <<'P'
import sys,re
seen={}
for f in sys.argv[1:]:
    L=open(f,errors='replace').read().split('\n')
    for i,l in enumerate(L):
        if re.search(r'QDCHECK|runtime error|ERROR: AddressSan|WARNING: ThreadSan|Assertion',l):
            fr=[x for x in L[i+1:i+14] if re.match(r'\s+#\d',x) and 'sanitizer' not in x and 'QdComplain' not in x]
            key=re.sub(r'0x[0-9a-f]+|==\d+==|-?\d+(\.\d+)?(e[+-]?\d+)?','N',l)+''.join(re.sub(r'.* in ','',x) for x in fr[:3])
            seen.setdefault(key,[0,f,l,fr[:7]])[0]+=1
for k,(n,f,l,fr) in seen.items():
    print(n,f.split('/')[-1],l[:230])
    for x in fr: print('    ',re.sub(r'^\s+#\d+ 0x[0-9a-f]+ in ','',x)[:210])
P
