# Functions and blocks of the library that no test of the interface runs. From /work/desk/broom6/cov (sources: covtree).
import subprocess,json,gzip,glob,os,collections,sys
from concurrent.futures import ThreadPoolExecutor
root='/work/desk/broom6/cov/'; src='/work/desk/broom6/covtree/'
gc=[g for g in glob.glob(root+'CMakeFiles/**/*.gcda',recursive=True)]
lines=collections.defaultdict(lambda: collections.defaultdict(int)); funcs=collections.defaultdict(lambda: [0,0,'',0])
def one(g):
    r=subprocess.run(['gcov-12','-j','-t',g],capture_output=True,cwd=root)
    return r.stdout
with ThreadPoolExecutor(4) as ex:
    for out in ex.map(one,gc):
        for part in out.split(b'\n'):
            if not part.strip(): continue
            try: d=json.loads(part)
            except Exception: continue
            for f in d['files']:
                p=os.path.normpath(os.path.join(d.get('current_working_directory',root),f['file']))
                p=os.path.realpath(p)
                if not p.startswith(src): continue
                p=p[len(src):]
                for l in f['lines']: lines[p][l['line_number']]+=l['count']
                for fn in f['functions']:
                    k=(p,fn['start_line'])
                    e=funcs[k]; e[0]+=fn['execution_count']; e[1]=max(e[1],fn['end_line']-fn['start_line']+1); e[2]=fn['demangled_name']
dead=sorted([(k[0],k[1],v[1],v[2]) for k,v in funcs.items() if v[0]==0])
with open('/work/desk/broom6/never.txt','w') as o:
    for p,l,n,name in dead: o.write(f'{n} {p}:{l} {name[:160]}\n')
with open('/work/desk/broom6/neverLines.txt','w') as o:
    for p in sorted(lines):
        z=[l for l in sorted(lines[p]) if lines[p][l]==0]
        run=[]
        for l in z+[None]:
            if run and (l is None or l>run[-1]+1):
                o.write(f'{p}:{run[0]}-{run[-1]}\n'); run=[]
            if l is not None: run.append(l)
print(len(gc),'objects',len(dead),'functions never run, lines',sum(n for _,_,n,_ in dead))
