#pragma once

namespace VerifierUtil
{
class qdvInitStockMesh;
}

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// Lets the surface of a stock that was made of meshes look round where their triangles bend softly. Its shape stays.
void SmoothMeshNormals(qdvExtFieldWorkpiece& stock, const VerifierUtil::qdvInitStockMesh& meshes);
} // namespace Verifier
