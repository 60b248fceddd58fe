# var.py OUT OLD NEW [OLD NEW...]: variant of PictureLines.cpp
import sys
s=open('/work/dies/qdVerifierCore/src/rendering/PictureLines.cpp').read()
a=sys.argv[2:]
for o,n in zip(a[::2],a[1::2]):
    assert o in s,o
    s=s.replace(o,n)
open(sys.argv[1],'w').write(s)
