# time by source line (innermost and outermost inlined) of a function: pl.py PERF PROGRAM SYMBOL [N]
import subprocess,sys,re,collections
perf,prog,sym=sys.argv[1:4]; N=int(sys.argv[4]) if len(sys.argv)>4 else 30
o=subprocess.run(f"perf script --no-demangle -i {perf} -G -F ip,sym,symoff 2>/dev/null",shell=True,capture_output=True,text=True).stdout
c=collections.Counter(); tot=0
for l in o.split("\n"):
    m=re.match(r'\s*([0-9a-f]+)\s+(.*)\+0x([0-9a-f]+)',l)
    if m:
        tot+=1
        if sym in m[2]: c[m[1]]+=1
# runtime address to file address by symbol offset
ex=subprocess.run(f"nm {prog}",shell=True,capture_output=True,text=True).stdout
base=None
for l in o.split("\n"):
    m=re.match(r'\s*([0-9a-f]+)\s+(.*)\+0x([0-9a-f]+)',l)
    if m and sym in m[2]:
        for e in ex.split("\n"):
            p=e.split(" ",2)
            if len(p)==3 and p[2]==m[2]: base=int(m[1],16)-int(m[3],16)-int(p[0],16); break
        if base is not None: break
ips=list(c)
r=subprocess.run(["addr2line","-e",prog,"-i","-a"]+[hex(int(i,16)-base) for i in ips],capture_output=True,text=True).stdout
lines=collections.Counter(); outer=collections.Counter()
for blk,ip in zip(re.split(r'(?m)^0x',r)[1:],ips):
    f=[x.split('/')[-1].split(' ')[0] for x in blk.strip().split("\n")[1:]]
    own=[x for x in f if x.split(':')[0] in ('SimplifyBlock.cpp','SweptWay.cpp','SweptWay.h','NailOps.h','qdvListSurface.h','qdvNail.h','qdvSolidIntersectorTwoSides.cpp','ListSurfaceWriter.h','SurfaceFans.h','ReduceSurface.cpp','BlockCrossings.cpp','BlockSurface.cpp','TriangleFinder.h','TriangleFinder.cpp') or len(sys.argv)>5]
    outer[own[0] if own else f[0]]+=c[ip]
print(sum(c.values()),"of",tot)
for k,v in outer.most_common(N): print("%5.1f%%"%(100*v/sum(c.values())),k)
