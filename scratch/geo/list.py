import re,collections,glob,sys
spec=''.join(open(f,errors='ignore').read() for f in glob.glob('/work/shared/spec/*.md'))
words=set(re.findall(r'\w+',spec))
mine=tuple(sys.argv[1].split(','))
rows=collections.defaultdict(dict)
for l in open('/work/desk/geo/fn.txt'):
    o,sz,k,nm=l.rstrip('\n').split('\t',3)
    if not o.startswith(mine): continue
    if 'MakeAutoPointer' in nm or '~' in nm or 'qdAutoPointer<' in nm[:20] or re.match(r'(\S+ )*(std|boost)::',nm) or '.cold' in nm or 'operator=' in nm: continue
    b=nm.replace('(anonymous namespace)','anon')
    b=re.sub(r'\(.*','',b)
    while '<' in b:
        n=re.sub(r'<[^<>]*>','',b)
        if n==b: break
        b=n
    name=b.split('::')[-1].split(' ')[-1]
    if int(sz)<30: continue
    rows[o].setdefault(b,(('' if name in words else '*'),int(sz)))
for o in rows:
    print(o.replace('.cpp.o',''), '; '.join(f"{a}{b.replace('cadcam::','').replace('misc::','')}:{s}" for b,(a,s) in rows[o].items()))
