# try.sh NAME: replay this worktree's lines, against r0
cd /work/digits; r=qdVerifierCore/src/rendering
bash /work/desk/digits/mk.sh $r/PictureEdges.cpp /tmp/dg/$1 $r/PictureLines.cpp && /tmp/dg/$1 /tmp/strokes/d/A* /tmp/strokes/d/B* > /tmp/dg/$1.txt; python3 /tmp/strokes/cmp.py /tmp/dg/r0.txt /tmp/dg/$1.txt ${2:-40}
