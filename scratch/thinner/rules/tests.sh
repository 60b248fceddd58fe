cd /work/thinner/build/release
for t in "$@"; do
 ninja -t commands $t | tail -1 | sed 's/^: && //; s/ && :$//' > /tmp/thinner/$t.cmd
 sed -i -E "s#CMakeFiles/(triangulation|rendering).dir/qdVerifierCore/src/[a-z]*/([A-Za-z0-9_]*\.cpp\.o)#/tmp/thinner/ar/\1/\2#g; s# lib(triangulation|rendering|engine)\.a# /tmp/thinner/ar/lib\1.a#g; s#-o $t #-o /tmp/thinner/$t #; s#-fuse-ld=lld#-fuse-ld=lld /tmp/thinner/off.o#" /tmp/thinner/$t.cmd
 bash /tmp/thinner/$t.cmd 2>&1 | tail -3
done
