#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <functional>
#include <vector>

namespace Verifier::Dual
{
/// What a steep surface shows between two upright nails. These only know the surfaces in which they end, far above and
/// below. The moves know which of them has cut what lies between.
class SteepKinds
{
public:
    /// Returns the kind of a surface that a move has left, or of the uncut one for 0.
    using MoveKind = std::function<SurfaceKind(std::uint32_t moveWord)>;

    /// `upper` and `lower` are the feet of the nails. Heights count from there.
    SteepKinds(SweptPlaces& swept, const Vector& upper, const Vector& lower, const MoveKind& findKind);

    /// Returns the kind that most of the surface has, up to a nail distance above and below a height.
    SurfaceKind Find(float height) const;

private:
    /// What is of one kind, down to where the next part begins.
    struct Part
    {
        float top;
        SurfaceKind kind;
    };

    float m_reach;
    std::vector<Part> m_parts; ///< from the top down; the last one only tells where the surface ends
};
} // namespace Verifier::Dual
