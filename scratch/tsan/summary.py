import re,sys
t=open(sys.argv[1]).read()
t=re.sub(r'==\d+== ?','',t)
for b in t.split('----------------------------------------------------------------'):
    m=re.search(r'Possible data race during (\w+) of size (\d+) at \S+ by thread (#\d+)\nLocks held: (.*)',b)
    if not m: continue
    a,_,c=b.partition('This conflicts with a previous')
    f=lambda x:[re.sub(r'<.*?>|std::','',l)[:110] for l in re.findall(r'(?:at|by) 0x\w+: (.*)',x) if 'valgrind' not in l][:4]
    print(m[1],m[3],m[4][:30]); [print('    ',x) for x in f(a)]; print('   <>',c.split('\n')[0][:70]); [print('       ',x) for x in f(c)]
