#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/BallMillWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/CurvedWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/RingWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/UprightWay.h"

#include <variant>

namespace Verifier::SI
{
/// What a convex solid sweeps on a straight way, seen from a board whose nails run along Z.
///
/// Every nail loses one stretch. Its lower end is where the solid passes lowest: at the start of the way, at its end,
/// or where the solid touches the nail in between; its upper end likewise. A nail that is lowest at the end of one way
/// and at the start of the next one is cut at their joint; nails that a way passes lower are not, since that way cuts
/// them. So a chain of short ways cuts each nail about once, instead of once for every way that covers it.
class qdvSolidSweep
{
public:
    using Vector = SweptWay::Vector;
    using Range = SweptWay::Range;
    using Hit = SweptWay::Hit;
    using Scan = SweptWay::Scan;
    using enum SweptWay::Parts;

    /// The solid must outlive the sweep.
    explicit qdvSolidSweep(const qdvConvexSolid& solid)
        : m_solid(&solid), m_isBallMill(solid.IsBallMill()), m_way(std::in_place_type<CurvedWay>, solid)
    {
    }

    /// The solid's middle goes from one point to the other. Without its upper side nails lose all up to the highest
    /// place that it reaches on the way. Without an upper end there must never be material above it.
    void SetWay(const StraightStep& step, bool hasUpperSide, bool hasUpperEnd = true);

    const SweptWay& GetWay() const
    {
        return std::visit([](const SweptWay& way) -> const SweptWay& { return way; }, m_way);
    }
    const SweptWay* operator->() const { return &GetWay(); }
    const UprightWay* FindUpright() const { return std::get_if<UprightWay>(&m_way); }

    /// Of those parts. Where the axis turns, the solid stands at the ends in steps of its own, which only begin.
    std::uint32_t GetOwnParts(std::uint32_t parts) const
    {
        return m_parts == End && (parts & End) ? Start : parts & m_parts;
    }

    /// Of the surface that the solid leaves at either end of what a hit loses.
    cadcam::qdTPoint3d<float> GetSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const
    {
        const qdvUprightSweep::Rise& rise = isUpper ? hit.highRise : hit.lowRise;
        return rise.IsKnown() ? rise.GetNormal(isUpper) : FindSurfaceNormal(hit, x, y, isUpper);
    }

private:
    template <class Way>
    void Set(const StraightStep& step, bool hasUpperSide);
    cadcam::qdTPoint3d<float> FindSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const;

    const qdvConvexSolid* m_solid;
    bool m_isBallMill;
    std::uint32_t m_parts = All;
    std::variant<UprightWay, RingWay, BallMillWay, CurvedWay> m_way;
};
} // namespace Verifier::SI
