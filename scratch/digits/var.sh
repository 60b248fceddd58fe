# var.sh NAME 'CONDITION': replay with another condition of isFaintest
cd /work/digits; r=qdVerifierCore/src/rendering; mkdir -p /tmp/dg/src; sed "s|return place.count == 3 .*|return place.count == 3 \&\& $2;|" $r/PictureLines.cpp > /tmp/dg/src/$1.cpp
bash /work/desk/digits/mk.sh $r/PictureEdges.cpp /tmp/dg/$1 /tmp/dg/src/$1.cpp && /tmp/dg/$1 /tmp/strokes/d/A* /tmp/strokes/d/B* > /tmp/dg/$1.txt ; python3 /tmp/strokes/cmp.py /tmp/dg/r0.txt /tmp/dg/$1.txt 12
