#pragma once

#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"
#include "qdverifiermath/Range.h"

#include <span>
#include <vector>

namespace Verifier::Dual
{
/// A surface as it was before its triangles were reduced, to tell how far they have strayed since.
class FirstSurface
{
public:
    /// `vertices` must outlive this object, and none may move.
    FirstSurface(std::span<const Vector> vertices, std::span<const Triangle* const> triangles);

    /// Parts of a side that lie above triangles; memory for one side at a time.
    using Stretches = std::vector<Range<float>>;

    /// Measures how far a side of a new triangle lies from this surface. The largest distance is at an end of a stretch
    /// of the side above one of the triangles, seen along `normal`, the sum of the normals beside the side. It is more
    /// where the side lies above none. What is farther than `most` belongs to another part of the surface, and
    /// distances below `least` aren't told.
    float Measure(const Vector& from, const Vector& to, const Vector& normal, float least, float most,
        Stretches& stretches) const;

private:
    std::span<const Vector> m_vertices;
    std::vector<Corners> m_corners; ///< of each triangle
    TriangleFinder m_finder;
};
} // namespace Verifier::Dual
