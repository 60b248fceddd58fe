# dt.py SET...: which tests fail without these rules (only those in which they decide; SET[:id+id] tells whose)
import collections,subprocess,sys,os,re
from concurrent.futures import ThreadPoolExecutor
T=collections.defaultdict(dict)
for l in open('/tmp/fw/out/tests.rules'):
    w=l.split()
    for x in w[1:]:
        i,c=x.split(':'); T[int(i)][w[0]]=int(c)
def go(s):
    s,_,of=s.partition(':')
    names=sorted({n for i in (of or s).split('+') for n in T[int(i)] if 'Refining' not in n})
    if not names: return f'{s}: no test'
    env=dict(os.environ,DROP=s)
    env.pop('RULEFILE',None)
    r=subprocess.run(['timeout','300','/tmp/fw/src/build/release/api_tests','--gtest_brief=1','--gtest_fail_fast','--gtest_filter='+':'.join(names)],capture_output=True,text=True,env=env,cwd='/work/fewer',errors='replace')
    f=sorted(set(re.findall(r'FAILED  \] ([\w/.]+)',r.stdout)))
    f=[x for x in f if '.' in x]
    return f'{s}: {len(f)} of {len(names)} fail{"" if r.returncode in (0,1) else " rc"+str(r.returncode)}: '+' '.join(x.split('.')[-1] for x in f[:4])
with ThreadPoolExecutor(int(os.environ.get('PROCS','2'))) as p:
    for x in p.map(go,sys.argv[1:]): print(x,flush=True)
