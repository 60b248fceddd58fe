#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/BallMillScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ContactScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/RingScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/UprightScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/VerticalScanner.h"

#include <variant>

namespace Verifier::SI
{
/// What a convex solid of revolution sweeps in one step of a move: the interval that each nail along Z loses, and the
/// normals of the surfaces that remain.
///
///       |   a    |         b        |     c  |
///       |   |    |         |        |     |  |      A ball mill moves from the left to the right. The lower end of
///       |   |    |  ---->  |        |     |  |      what a nail loses lies where the mill gets lowest on it: for a
///        \  |   /          |         \    | /       at the start of the path, for b in between, when the curve on
///          `-_-'           |           `-_-'        which the mill touches its floor passes the nail, for c at the
///                          |                        end. The upper end is found in the same way.
///
/// Where the next step continues from the end of this one, nails like c are cut only once: the next step removes the
/// same if it gets lower there. So a chain of short steps changes each nail about once, however many steps cover it.
///
/// The work is done by a `StepScanner`, of which this class holds the simplest one for the step.
class qdvSolidSweep
{
public:
    using Vector = StepScanner::Vector;
    using Range = StepScanner::Range;
    using Hit = StepScanner::Hit;
    using Scan = StepScanner::Scan;
    using enum StepScanner::Parts;

    /// The solid must outlive the sweep.
    explicit qdvSolidSweep(const qdvConvexSolid& solid)
        : m_solid(&solid), m_isBallMill(solid.IsBallMill()), m_scanner(std::in_place_type<ContactScanner>, solid)
    {
    }

    /// Without an upper side, nails lose everything from the solid's lower side up to the highest point that it reaches
    /// in the step. Without an upper end, there must never be material beyond the upper end of its axis.
    void SetStep(const StraightStep& step, bool hasUpperSide, bool hasUpperEnd = true);

    const StepScanner& GetScanner() const
    {
        return std::visit([](const StepScanner& scanner) -> const StepScanner& { return scanner; }, m_scanner);
    }
    const StepScanner* operator->() const { return &GetScanner(); }
    const UprightScanner* FindUpright() const { return std::get_if<UprightScanner>(&m_scanner); }

    /// The parts to scan in this step if these parts of the move are wanted. A turn only has a middle, as the steps
    /// before and after it are exact positions of the solid. A position is scanned as a start; the last one of a move
    /// if the move's end is wanted.
    std::uint32_t GetOwnParts(std::uint32_t parts) const
    {
        return m_parts == End && (parts & End) ? Start : parts & m_parts;
    }

    /// The normal of the surface that the solid leaves at the lower or the upper end of a hit.
    cadcam::qdTPoint3d<float> GetSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const
    {
        const qdvUprightSweep::Rise& rise = isUpper ? hit.highRise : hit.lowRise;
        return rise.IsKnown() ? rise.GetNormal(isUpper) : FindSurfaceNormal(hit, x, y, isUpper);
    }

private:
    template <class Scanner>
    void Set(const StraightStep& step, bool hasUpperSide);
    cadcam::qdTPoint3d<float> FindSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const;

    const qdvConvexSolid* m_solid;
    bool m_isBallMill;
    std::uint32_t m_parts = All;
    std::variant<UprightScanner, RingScanner, BallMillScanner, VerticalScanner, ContactScanner> m_scanner;
};
} // namespace Verifier::SI
