#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/workpiece/qdvNail.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <cstdint>
#include <vector>

class qdKinetraVerifierProgressHandler;

namespace cadcam
{
template <class T>
class qdTMesh;
}

/// Fills nails with what meshes enclose. Every pass over a mesh shows the host's user how far it is; when he stops it,
/// it throws "User canceled.".
namespace Verifier::MeshNails
{
using Mesh = cadcam::qdTMesh<float>;
using MeshPointer = misc::qdAutoPointer<Mesh>;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;

/// The outermost nails of a grid run along the sides of the stock; a little further in they surely meet a mesh that
/// ends there.
Scaling MoveInside(Scaling axis);

/// The material along the nails of a grid, as a board for that direction has them; heights count from the base. Meshes
/// may be turned inside out, have triangles twice, or have holes: a nail that enters more often than it leaves, or less
/// often, loses one place.
std::vector<qdvNail> FindMaterial(const Mesh& mesh, std::uint32_t direction, const Scaling& first,
    const Scaling& second, float base, qdKinetraVerifierProgressHandler* progressHandler);

/// The mesh as it is or, when it lacks its underside, one that reaches from its triangles down to a height. The grid
/// tells: neighbouring nails pass through nothing but a top.
MeshPointer CloseBottom(const MeshPointer& mesh, const Scaling& x, const Scaling& y, float height,
    qdKinetraVerifierProgressHandler* progressHandler);
} // namespace Verifier::MeshNails
