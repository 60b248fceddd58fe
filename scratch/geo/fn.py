"""Lists functions that nothing outside tests reaches. Usage: fn.py BUILD_DIR
Graph over symbols: calls and references of all objects outside tests, from the api's objects on."""
import subprocess,sys,os,re,collections,pickle
from concurrent.futures import ProcessPoolExecutor
root=sys.argv[1]
def one(o):
    edges=[];syms={}
    # symbol tables
    bysec=collections.defaultdict(list)
    for l in subprocess.run(['objdump','-t','-w',o],capture_output=True,text=True).stdout.splitlines():
        m=re.match(r'^([0-9a-f]{16}) (.{7}) (\S+)\t([0-9a-f]{16})\s+(?:\.hidden )?(.*)$',l)
        if not m: continue
        addr,fl,sec,size,name=m.groups()
        if sec in('*UND*','*ABS*') or 'd' in fl or 'f' in fl[6:]and 0: continue
        name=name.strip()
        loc=fl[0]=='l'
        syms[name]=(fl,sec,int(size,16),loc)
        bysec[sec].append((int(addr,16),int(size,16),name))
    for s in bysec: bysec[s].sort()
    import bisect
    starts={s:[a for a,_,_ in v] for s,v in bysec.items()}
    def at(sec,off):
        if sec not in starts: return None
        i=bisect.bisect_right(starts[sec],off)-1
        return bysec[sec][i][2] if i>=0 else None
    sec=None
    p=subprocess.run(['objdump','-r','-w',o],capture_output=True,text=True).stdout
    for l in p.splitlines():
        if l.startswith('RELOCATION'):
            sec=l[l.index('[')+1:l.index(']')];continue
        if not sec or sec.startswith(('.debug','.eh_frame')): continue
        q=l.split()
        if len(q)!=3 or len(q[0])!=16: continue
        t=q[2];off=int(q[0],16)
        m=re.match(r'(.*?)([+-]0x[0-9a-f]+)?$',t)
        tn=m.group(1);add=int(m.group(2) or '0',16)
        if tn.startswith('.') and tn in starts:
            if q[1] in('R_X86_64_PC32','R_X86_64_PLT32'): add+=4
            tn=at(tn,add)
        src=at(sec,off)
        if sec.startswith('.gcc_except_table'): continue
        if tn: edges.append((src or sec,tn))
        if sec.startswith(('.init_array','.ctors')): edges.append(('@init',tn))
    # direct calls inside a section without relocations
    cur=None
    p=subprocess.Popen(['objdump','-d','--no-show-raw-insn','-w','-j','.text',o],stdout=subprocess.PIPE,text=True)
    for l in p.stdout:
        if l and l[0]=='0' and l.endswith('>:\n'): cur=l[l.index('<')+1:-3];continue
        i=l.find('<')
        if i>0 and cur and ('call' in l or 'jmp' in l or 'lea' in l or '\tj' in l):
            t=l[i+1:l.rfind('>')].split('+0x')[0]
            if t!=cur: edges.append((cur,t))
    return o,syms,list(set(edges))
if __name__=='__main__':
    objs=[]
    for d,_,fs in os.walk(root):
        if any(x in d for x in ('/tests','/benchmarks','/examples')) or re.search(r'_(tests|benchmark)\.dir',d) or 'CMakeFiles/first' in d or 'install' in d: continue
        objs+= [os.path.join(d,f) for f in fs if f.endswith('.o')]
    with ProcessPoolExecutor(3) as ex: res=list(ex.map(one,objs,chunksize=8))
    pickle.dump(res,open('/work/desk/geo/fn.pkl','wb'))
    g=collections.defaultdict(set);owner={}
    for o,syms,edges in res:
        def n(x):
            s=syms.get(x)
            return (o,x) if s and s[3] else x
        for a,b in edges:g[n(a)].add(n(b))
        for x,s in syms.items():
            if s[1].startswith('.text') : owner.setdefault(n(x),(o,s))
    start=['@init']
    for o,syms,edges in res:
        if '/api.dir/' in o: start+=[((o,x) if s[3] else x) for x,s in syms.items()]
    seen=set(start);q=list(start)
    while q:
        for b in g.get(q.pop(),()):
            if b not in seen: seen.add(b);q.append(b)
    out=collections.defaultdict(list)
    for x,(o,s) in owner.items():
        if x in seen: continue
        nm=x[1] if isinstance(x,tuple) else x
        if s[1]!='.text' and not s[0].startswith('  w') : pass
        out[re.sub(r'.*\.dir/','',o)].append((s[2],s[1],nm))
    with open('/work/desk/geo/fn.out','w') as f:
        for o in sorted(out):
            for sz,sec,nm in sorted(out[o],reverse=True):
                f.write(f'{o}\t{sz}\t{"W" if sec!=".text" else "T"}\t{nm}\n')
