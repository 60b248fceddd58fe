#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace Verifier
{
/// The stock as its definition has it, not as the nails do. Throws for revolved stocks and meshes with an offset. The
/// first mesh of a stock from meshes stays shared with the definition.
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateMeshOfDefinition(const VerifierUtil::qdvInitStockGeometry& stock);
} // namespace Verifier
