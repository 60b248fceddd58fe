# the link command of a target, with objects of the train for what this branch doesn't change
import subprocess,sys,os
target,out=sys.argv[1:3]
mine={'nails','SolidIntersection','workpiece','turning','intersection','simulation'}
cmd=subprocess.run(['ninja','-t','commands',target],capture_output=True,text=True).stdout.strip().split('\n')[-1]
print(cmd[-300:])
words=[]
for w in cmd.split(' '):
    if w.endswith('.o') and w.startswith('CMakeFiles/'):
        d=w.split('/')[1].removesuffix('.dir')
        if d not in mine and not w.endswith('engagement/qdvCuttingResults.cpp.o') and os.path.exists('/tmp/twice/base/'+w):
            w='/tmp/twice/base/'+w
    words.append(w)
cmd=' '.join(words).replace('-o '+target,'-o '+out)
open('/tmp/twice/link.cmd','w').write(cmd)
