import re,sys
root='/tmp/thinner/src/qdVerifierCore/src/'
names={}
files={}
def load(f):
    if f not in files: files[f]=open(root+f).read()
    return files[f]
def e(n,f,old,new,desc=None,count=1):
    s=load(f)
    if s.count(old)<1: print('MISSING',n,f,repr(old[:60])); return
    if s.count(old)!=count: print('TIMES',s.count(old),n,f,repr(old[:60]))
    files[f]=s.replace(old,new.replace('@',str(n)))
    if n in names and desc: print('dup',n)
    names[n]=desc or names.get(n) or old[:50]
exec(open('/tmp/thinner/rules.py').read())
for f,s in files.items():
    s='#include "Off.h"\n'+s if f.endswith('.cpp') else s.replace('#pragma once','#pragma once\n#include "Off.h"',1)
    open(root+f,'w').write(s)
open('/tmp/thinner/names','w').write('\n'.join('%d %s'%(k,v.replace('\n',' ')) for k,v in sorted(names.items()))+'\n')
