import sys,re
pat=sys.argv[1]; R='/tmp/shr/covsrc/'
last=None
skip=re.compile(r'ThrowException|throw |LogLine|catch|GetDebug|misc::Require|DebugDraw|Show\w*\(')
for l in open('/tmp/shr/neverLines.txt'):
    f,r=l.strip().rsplit(':',1); a,b=map(int,r.split('-'))
    if not re.search(pat,f) or not f.endswith('.cpp') or 'triangulation' in f or 'rendering' in f: continue
    L=open(R+f,encoding='utf-8').read().split('\n')
    t=L[a-1:b]
    body=[x.strip() for x in t if x.strip() not in('','{','}')]
    if not body or all(skip.search(x) for x in body): continue
    if skip.search(' '.join(body)) and len(body)<3: continue
    if skip.search(L[a-2]) : continue
    if f!=last: print('##',f.replace('qdVerifierCore/','')); last=f
    print(f"{a}-{b} [{L[a-2].strip()[:90]}] {' ; '.join(body)[:170]}")
