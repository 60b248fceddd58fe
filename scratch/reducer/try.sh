# try.sh OUT [i]: the harness with the sources as they are now
S=qdVerifierCore/src/triangulation
cd /work/reducer-next
bash /work/desk/reducer/link.sh /work/reducer-next /tmp/r/$1 $S/ReduceSurface.cpp $S/TriangleFinder.cpp $S/CutEachOther.cpp 2>&1 | grep -E "error|warning: unused|undefined" -A5
[ "$2" ] && { mkdir -p /tmp/r/inst/$S; python3 /work/desk/reducer/noinline.py $S/ReduceSurface.cpp /tmp/r/inst/$S/ReduceSurface.cpp; for f in TriangleFinder CutEachOther; do cp $S/$f.cpp /tmp/r/inst/$S; done
FROM=/tmp/r/inst bash /work/desk/reducer/link.sh /work/reducer-next /tmp/r/$1.i $S/ReduceSurface.cpp $S/TriangleFinder.cpp $S/CutEachOther.cpp 2>&1 | grep -E "error|undefined" -A5
cd /tmp/r; for t in 0.5 10; do valgrind --tool=callgrind --callgrind-out-file=/tmp/r/cg.$1.$t --toggle-collect='*ReduceSurface*' ./$1.i run now.s $t 1 >/dev/null 2>&1 & done; wait; }
cd /tmp/r; for t in 0.005 0.5 10; do for r in 1 2 3 4 5 6; do for p in ${OTHERS:-now} $1; do echo $t $p $(./$p run now.s $t 2); done; done | python3 -c "
import sys,collections
b=collections.OrderedDict()
for l in sys.stdin:
    f=l.split(); k=f[0],f[1]
    if len(f)<5: print(l); continue
    b[k]=min(b.get(k,(1e9,)),(float(f[2]),' '.join(f[4:])))
for k,v in b.items(): print(*k,*v)"; done
