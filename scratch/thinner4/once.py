import re,subprocess,collections,sys
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc)$',f)]
prod=[f for f in fs if not f.startswith(('tests/','benchmarks/','examples/')) and 'src/triangulation' not in f and 'src/rendering' not in f]
spec=subprocess.run('cat /work/shared/texts/*',shell=True,capture_output=True,text=True,errors='replace').stdout
words=set(re.findall(r'\w+',spec))
raw={f:open(f,errors='replace').read() for f in fs}
cnt=collections.Counter()
for f in fs: cnt.update(re.findall(r'\w+',re.sub(r'//[^\n]*','',raw[f])))
skip=set('Replay ReplayDraw ReplayRender ReplayForceRedraw ReplayAllNails ReplayRefineNotifier ReplayNotificationHandler ReplayMeshDistances ReplayAddCollisionMesh do_deallocate register_basic_serializer GetProcessId GetThreadId CallInForks StartGivingWay StopGivingWay DivideFaces LoadPlainInitialStock WriteAndGoOn WriteToErrorOutput ReadLineBody CheckType IsAutomatic GetCurrentBoxes FindKeptResult Reparse PlaySystemInformation DescribeRefineNotifier DescribeZoomBox CopyTargets SaveMove'.split())
mx=int(sys.argv[1])
k=0
for f in prod:
    if not f.endswith('.cpp'): continue
    s=raw[f]
    for m in re.finditer(r'((?:^//[^\n]*\n)*)^(?!\s)([\w:<>,\*& ]+?[ \*&])((?:\w+::)?)(\w+)\(([^;{}]*?)\)( const)?\n\{\n((?:[^\n}]*\n|    [^\n]*\n){1,%d}?)\}\n'%mx,s,re.M):
        name=m[4]
        if name in skip or name in words: continue
        h=raw.get(f[:-4]+'.h','')
        dh=len(re.findall(r'\b%s\s*\('%name,h))
        if cnt[name]-1-dh!=1 or dh>1: continue
        if not m[3] and dh: continue
        body=m[7]
        if len(sys.argv)>2 and body.count('\n')<int(sys.argv[2]): continue
        k+=1
        print('#####',f,'MEMBER' if m[3] else ''); print(m[0].rstrip())
        if dh: print('   h>',re.search(r'(?:[^\n]*//[^\n]*\n)*[^\n]*\b%s\s*\([^\n]*'%name,h)[0][-200:])
        for g in prod:
            t=raw[g]
            for u in re.finditer(r'\b%s\b'%name,t):
                if g==f and m.start()<=u.start()<m.end(): continue
                if g==f[:-4]+'.h': continue
                L=t[:u.start()].count('\n'); ls=t.split('\n')
                print('   use>',g if g!=f else '',L+1); print('\n'.join(ls[max(0,L-4):L+4]))
print(k)
