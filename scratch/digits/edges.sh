# corner.sh SOURCE NAME: /tmp/lead/NAME with this PictureEdges.cpp in place of the worktree's (which is built)
cd /work/digits/build/release; o=/tmp/dg/$2.o; mkdir -p /tmp/lead/$2
c=$(sed "s#-o CMakeFiles[^ ]*PictureEdges.cpp.o#-o $o#; s#-MF [^ ]*#-MF /tmp/dg/$2.d#; s#-c [^ ]*PictureEdges.cpp#-c $1#" /work/desk/digits/ccE)
eval "$c" 2>&1 | grep error
l=$(sed "s#CMakeFiles/rendering.dir/qdVerifierCore/src/rendering/PictureEdges.cpp.o#$o#; s#-o libqdVerifier.so.1.0.0#-o /tmp/lead/$2/libqdVerifier.so.1#" /work/desk/digits/ld)
eval "$l" 2>&1 | grep -m5 error
