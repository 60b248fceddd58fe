# Which functions of the library no exported function needs: reads the objects of a release build.
import subprocess,sys,re,collections,bisect,os
root=sys.argv[1]+'/build/release'
line=next(l for l in open(root+'/build.ninja') if l.startswith('build libqdVerifier.so.1.0.0') or l.startswith('build libqdVerifier.so '))
objs=[o for o in line.split() if o.endswith('.o')]
defs={}   # global symbol -> node
nodes=collections.defaultdict(set) # node -> referenced names
roots=set(); info={}
for o in objs:
    out=subprocess.run(['readelf','-rsSW',root+'/'+o],capture_output=True,text=True).stdout
    secs={};syms=[];part=None;rel=collections.defaultdict(list);cur=None
    for l in out.split('\n'):
        m=re.match(r'\s*\[\s*(\d+)\]\s+(\S+)',l)
        if m and m[1]!='0': secs[int(m[1])]=m[2]; continue
        m=re.match(r"Relocation section '\.rela(\S+)'",l)
        if m: cur=m[1]; part='r'; continue
        if l.startswith('Symbol table'): part='s'; continue
        if part=='r':
            f=l.split()
            if len(f)>=5 and re.match(r'^[0-9a-f]{12,16}$',f[0]): rel[cur].append((int(f[0],16),f[4]))
        elif part=='s':
            f=l.split()
            if len(f)>=8 and f[0].endswith(':') and f[6].isdigit(): syms.append((int(f[6]),int(f[1],16),int(f[2],0),f[3],f[4],f[5],f[7]))
    # by section name is ambiguous for COMDAT with same name? names unique per section
    bysec=collections.defaultdict(list)
    for sec,val,size,typ,bind,vis,name in syms:
        if typ in('FUNC','OBJECT') and size: bysec[secs.get(sec,'?')].append((val,size,name,bind,vis,typ))
    obj=o+':'
    for s,ls in bysec.items():
        for val,size,name,bind,vis,typ in ls:
            node=name if bind!='LOCAL' else obj+s  # local ones stand for the object
            if bind!='LOCAL':
                defs[name]=1; info.setdefault(name,(o,size,typ))
                if vis=='DEFAULT': roots.add(name)
                if typ=='FUNC': nodes[name].add(obj)  # whoever lives needs the object's local parts
                else: nodes[name].add(obj+s) if False else None
            
    for s,rs in rel.items():
        if s.startswith(('.debug','.eh_frame')): continue
        ls=sorted(bysec.get(s,[]))
        starts=[x[0] for x in ls]
        for off,target in rs:
            i=bisect.bisect_right(starts,off)-1
            src=None
            if i>=0:
                # aliases: take all symbols covering
                j=i
                while j>=0 and ls[j][0]==ls[i][0]:
                    if off<ls[j][0]+ls[j][1]: 
                        src=ls[j]; n=src[2] if src[3]!='LOCAL' else obj
                        nodes[n].add(target)
                    j-=1
            if src is None:
                nodes[obj].add(target)
            if s.startswith('.init_array'): roots.add(obj)
seen=set();todo=list(roots)
while todo:
    n=todo.pop()
    if n in seen: continue
    seen.add(n); todo+=nodes.get(n,())
dead=[n for n in defs if n not in seen and info[n][2]=='FUNC']
names=subprocess.run(['c++filt'],input='\n'.join(dead),capture_output=True,text=True).stdout.split('\n')
rows=sorted((info[d][0],info[d][1],n) for d,n in zip(dead,names))
for o,s,n in rows: print(re.sub(r'CMakeFiles/\w+\.dir/','',o),s,n)
