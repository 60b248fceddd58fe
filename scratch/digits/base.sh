# base.sh: replay main's lines into r0
cd /work/digits; r=qdVerifierCore/src/rendering; sed 's/^    PassFaintOnes();//' $r/PictureLines.cpp > /tmp/dg/src/r0.cpp
bash /work/desk/digits/mk.sh $r/PictureEdges.cpp /tmp/dg/r0 /tmp/dg/src/r0.cpp && /tmp/dg/r0 /tmp/strokes/d/A* /tmp/strokes/d/B* > /tmp/dg/r0.txt
