import subprocess,os,sys,collections
exec(open('/tmp/thinner/maptests.py').read().split("if len(sys.argv)")[0])
for r in map(int,sys.argv[1:]):
    failed=[]
    for f,prog in (('used.api','api_tests'),('used.tri','triangulation_tests')):
        t=[x[2] for x in sorted(m[r]) if x[1]==f]
        if not t or failed: continue
        o=subprocess.run(['/tmp/thinner/'+prog,'--gtest_brief=1','--gtest_fail_fast','--gtest_filter='+':'.join(t)],capture_output=True,text=True,env={**os.environ,'OFF':str(r)},cwd='/work/thinner').stdout
        failed+=[l[13:].split(' (')[0] for l in o.splitlines() if l.startswith('[  FAILED  ] ') and '(' in l]
        if 'ran.' not in o: failed.append('crash '+o[-100:])
    print(r,names[r],len(m[r]),'FAILS '+failed[0] if failed else 'passes',flush=True)
