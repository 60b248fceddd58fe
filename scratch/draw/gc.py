import json,os,subprocess,sys,re
from concurrent.futures import ThreadPoolExecutor
os.chdir('/work/draw/build/release')
pat=sys.argv[1]
jobs=[]
for e in json.load(open('/tmp/draw/cdb.json')):
    f=e['file']; o=e.get('output','')
    if re.search(pat,f) and '/tests/' not in f and 'benchmarks' not in f and o.endswith('.o') and 'tests.dir' not in o:
        out='/tmp/draw/obj/'+o.replace('/','_')
        c=e['command'].replace('-o '+o,'-o '+out).replace('-O2 -g1','-O0 -ffunction-sections')
        c=re.sub(r'-M[DFT]+ (\S+ )?','',c); c=re.sub(r'-M[FT] \S+','',c)
        c=re.sub(r'\S*ccache ','ccache ',c)
        jobs.append((o,out,c))
os.makedirs('/tmp/draw/obj',exist_ok=True)
def run(j):
    r=subprocess.run(j[2],shell=True,capture_output=True,text=True)
    if r.returncode: print(j[2],r.stderr[:500])
with ThreadPoolExecutor(3) as p: list(p.map(run,jobs))
open('/tmp/draw/objmap','w').write('\n'.join(f'{a} {b}' for a,b,_ in jobs))
print(len(jobs))
