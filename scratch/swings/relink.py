# relink.py OUT BASE FILE... : as BASE's objects, with these sources compiled anew; for fiveAxes and tiltedTools
import sys,os,subprocess,json,glob,shutil
out,base,*files=sys.argv[1:]
R='/work/swings/build/release'; os.chdir(R)
db=json.load(open('/tmp/swp/compdb')); D=f'/tmp/swp/o/{out}'
if out!=base: shutil.rmtree(D,True); shutil.copytree(f'/tmp/swp/o/{base}',D)
for f in files:
    e=next(e for e in db if e['file'].endswith(f) and '/tests/' not in e['file'] and e['output'].endswith('.o'))
    subprocess.run(e['command'].split(' -MD ')[0]+f" -o {D}/{os.path.basename(f)}.o -c {e['file']}",shell=True,check=True)
P=('fiveAxes','tiltedTools','turning','pocket')
objs=[o for o in glob.glob(D+'/*.o') if not any(o.endswith(f'/{q}.o') for q in P)]
os.makedirs('/tmp/b/'+out,exist_ok=True)
lines=open('build.ninja').read().split('\n')
for p in ('fiveAxes','tiltedTools'):
    i=next(i for i,l in enumerate(lines) if l.startswith(f'build {p}_benchmark:'))
    libs=next(l.split('=',1)[1] for l in lines[i:] if 'LINK_LIBRARIES =' in l)
    subprocess.run(f"g++-12 {D}/{p}.o {' '.join(objs)} -fuse-ld=lld {libs} -o /tmp/b/{out}/{p}_benchmark",shell=True,check=True)
