# draw.sh LIB: the five jobs near, one sheet
cd /tmp/foot; mkdir -p g-$1; LD_PRELOAD=libs/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 ./prog h142 h801 h802 h803 g-$1 >/dev/null
LD_PRELOAD=libs/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 ./prog h803@12,9,8.4,2.5,-50,30 h801@12,9,7,2.5,-50,30 g-$1 >/dev/null
/work/desk/gallery/sheet g-$1/sheet.png 2 g-$1/h801-c.png "g-$1/h803@12,9,8.4,2.5,-50,30.png" g-$1/h803-c.png g-$1/h142-c.png
