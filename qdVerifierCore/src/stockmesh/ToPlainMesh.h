#pragma once

#include "qdVerifierCore/src/triangulation/qdvPointDataMesh.h"

namespace Verifier
{
/// The triangles without what is known of their points.
misc::qdAutoPointer<cadcam::qdContainerMesh<float>> ToPlainMesh(const qdvPointDataMesh& source);
} // namespace Verifier
