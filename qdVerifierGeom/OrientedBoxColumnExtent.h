#pragma once

#include "qdVerifierGeom/TBox3.h"
#include "qdverifiermath/Range.h"

#include <array>

namespace Verifier::geom
{
/// Tells between which heights an oriented box lies over upright rectangles.
class OrientedBoxColumnExtent
{
public:
    explicit OrientedBoxColumnExtent(const TBox3<float>& box);

    /// Empty when the box isn't there. Both sides of the rectangle may be 0.
    Range<float> GetHeights(const Range<float>& x, const Range<float>& y) const;

private:
    /// The part of an upright line that lies in the box.
    Range<float> GetHeightsOnLine(float x, float y) const;

    TBox3<float> m_box;
    std::array<math::TVector3<float>, 8> m_corners;
};
} // namespace Verifier::geom
