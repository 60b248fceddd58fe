# v.sh SOURCE NAME
cd /work/cones2/build/release; o=/tmp/c2/$2.o; mkdir -p /tmp/lead/$2
c=$(sed "s#-o CMakeFiles[^ ]*CornerNormals.cpp.o#-o $o#; s#-MF [^ ]*#-MF /tmp/c2/$2.d#; s#-c [^ ]*CornerNormals.cpp#-c $1#" /tmp/c2/cc)
eval "$c" 2>&1 | grep error
l=$(sed "s#CMakeFiles/rendering.dir/qdVerifierCore/src/rendering/CornerNormals.cpp.o#$o#; s#-o libqdVerifier.so.1.0.0#-o /tmp/lead/$2/libqdVerifier.so.1#" /tmp/c2/ld)
eval "$l" 2>&1 | grep -m5 error
