import re,subprocess,collections,sys
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc)$',f)]
prod=[f for f in fs if not f.startswith(('tests/','benchmarks/','examples/')) and 'src/triangulation' not in f and 'src/rendering' not in f]
spec=subprocess.run('cat /work/shared/texts/*',shell=True,capture_output=True,text=True,errors='replace').stdout
words=set(re.findall(r'\w+',spec))
raw={f:open(f,errors='replace').read() for f in fs}
cnt=collections.Counter()
for f in fs: cnt.update(re.findall(r'\w+',re.sub(r'//[^\n]*','',raw[f])))
k=0
for f in prod:
    s=raw[f]
    for m in re.finditer(r'((?:^    +//[^\n]*\n)*)^ {4,8}(?!return|else)([\w:<>,\*& ]+?[ \*&])(\w+)\(([^;{}]*?)\)( const)?\s*\{([^\n]*)\}[^\n]*\n|((?:^    +//[^\n]*\n)*)^ {4,8}(?!return|else)([\w:<>,\*& ]+?[ \*&])(\w+)\(([^;{}]*?)\)( const)?\n {4,8}\{\n([^\n]*\n(?:[^\n]*\n)?)    +\}\n',s,re.M):
        name=m[3] or m[9]
        if name in words or cnt[name]!=2 or 'virtual' in m[0] or 'override' in m[0] or 'static constexpr' in m[0]: continue
        k+=1
        print('##',f); print(m[0].rstrip())
        for g in fs:
            t=raw[g]
            for u in re.finditer(r'\b%s\b'%name,t):
                if g==f and m.start()<=u.start()<m.end(): continue
                L=t[:u.start()].count('\n'); ls=t.split('\n')
                print('  use>',g if g!=f else '',L+1,'|',ls[L].strip())
print(k)
