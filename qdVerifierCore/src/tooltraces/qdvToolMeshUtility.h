#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/Declarations.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
namespace qdvToolMeshUtility
{
/// The surface of the element's solid, in the frame of the tool. It strays from the true one by no more than the
/// tolerance. A positive offset makes the solid larger.
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateToolElementMesh(
    const qdvToolElement& element, float tolerance, float offset);
} // namespace qdvToolMeshUtility
} // namespace Verifier
