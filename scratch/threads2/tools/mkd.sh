cd /tmp/th2; bash dbg.sh; bash mk.sh dbg d/ThreadOutline.cpp d/SharpNails.cpp /work/threads2/qdVerifierCore/src/triangulation/BlockSurface.cpp "$@" >/dev/null
