#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace Verifier
{
/// Creates a mesh of the uncut stock from its definition, without using nails. If the stock was defined by meshes, only
/// the first one is returned. Throws for revolved stocks and for meshes with an offset.
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateMeshOfDefinition(const VerifierUtil::qdvInitStockGeometry& stock);
} // namespace Verifier
