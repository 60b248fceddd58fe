"""link.py OUTDIR PROGRAM FLAGS SUBSTRING...: a benchmark of this worktree, with the sources whose paths have one of the
strings compiled with more flags"""
import json,os,subprocess,sys,concurrent.futures
out,prog,flags,*subs=sys.argv[1:]
R='/work/quickpics/build/release'; os.chdir(R)
db=json.load(open('/tmp/quickpics.compdb')); D=f'/tmp/quickpics.o/{out}'; os.makedirs(D,exist_ok=True)
def one(e):
    o=f"{D}/{os.path.basename(e['file'])}.o"
    cmd=e['command'].split(' -MD ')[0]+f" {flags} -o {o} -c {e['file']}"
    subprocess.run(cmd,shell=True,check=True,stderr=None); return o
es=[e for e in db if e['output'].endswith('.cpp.o') and '_tests.dir' not in e['output'] and '_benchmark' not in e['output'] and '/tests/' not in e['file'] and any(s in e['file'] for s in subs)]
seen={}; [seen.setdefault(e['file'],e) for e in es]
with concurrent.futures.ThreadPoolExecutor(3) as p: objs=list(p.map(one,seen.values()))
lines=open('build.ninja').read().split('\n'); i=next(i for i,l in enumerate(lines) if l.startswith(f'build {prog}_benchmark:'))
libs=next(l.split('=',1)[1] for l in lines[i:] if 'LINK_LIBRARIES =' in l)
src=subprocess.run(['find','/tmp/b/src/benchmarks','-name',prog+'.cpp'],capture_output=True,text=True).stdout.strip()
subprocess.run(f"ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/tmp/b/src -I/work/quickpics -c {src} -o {D}/{prog}.o",shell=True,check=True)
os.makedirs('/tmp/b/'+out,exist_ok=True)
subprocess.run(f"g++-12 {D}/{prog}.o {' '.join(objs)} -fuse-ld=lld {libs} -o /tmp/b/{out}/{prog}_benchmark",shell=True,check=True)
print(len(objs))
