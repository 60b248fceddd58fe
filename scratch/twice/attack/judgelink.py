import subprocess
cmd=open('/tmp/twice/link.cmd').read()
words=cmd.split(' ')
objs=[w for w in words if w.endswith('.o')]
libs=[w for w in words if (w.startswith('-l') or w.endswith('.so')) and 'soname' not in w]
import glob
open('/tmp/twice/jl.sh','w').write('cd /work/twice/build/release; g++-12 '+' '.join(glob.glob('/tmp/twice/jo/*.o')+objs)+' -fuse-ld=lld '+' '.join(libs)+' -lgtest -lpthread -o /tmp/twice/judge')
