# own.py PROFILE [N]: own M instructions by function
import sys,re,collections
sys.argv=[sys.argv[0],sys.argv[1]]+sys.argv[2:]
src=open('/work/desk/swings3/prof.py').read().split('a,ac=')[0]; exec(src)
a,ac=read(sys.argv[1])
for k,v in a.most_common(int(sys.argv[2]) if len(sys.argv)>2 else 20): print("%8.1f %9d %s"%(v/1e6,ac[k],k.replace("Verifier::","")[:120]))
