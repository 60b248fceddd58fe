import subprocess
cmd=subprocess.run('ninja -t commands libqdVerifier.so.1.0.0 | tail -1',shell=True,capture_output=True,text=True).stdout.strip()
m=dict(l.split() for l in open('/tmp/draw/objmap'))
words=[m.get(w,w) for w in cmd.split(' ')]
cmd=' '.join(words).replace('-o libqdVerifier.so.1.0.0','-Wl,--gc-sections -Wl,--print-gc-sections -o /tmp/draw/gc.so')
cmd=cmd.split(' && ')[1] if cmd.startswith(':') else cmd
r=subprocess.run(cmd,shell=True,capture_output=True,text=True)
out=r.stdout+r.stderr
import re
names=sorted(set(re.findall(r'/tmp/draw/obj/(\S+?)\.o:\(\.text\.(\S+?)\)',out)))
d=subprocess.run(['c++filt'],input='\n'.join(b for a,b in names),capture_output=True,text=True).stdout.split('\n')
print(len(out),r.returncode,out[:300] if r.returncode else '')
for (a,b),c in zip(names,d):
    if 'Verifier::' in c.split('(')[0] and not c.startswith('std::') and 'std::' not in c.split('(')[0]: print(a.split('_')[-1],c[:200])
