// star: the test's star that cuts itself
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/offsetter/qdMeshOffsetterExt.h"
