/*
 * Checks arcs built from two points and a bulge, the helix made from such an arc, and the
 * coordinate system that carries them. Each arc is compared by radius, sweep and centre, then
 * raised into a helix whose start, middle and end must lie over the arc. Refused input is told
 * apart by its message.
 */
#include "qdVerifierGeom/qdTHelix.h"

#include "foundation/qdException.h"
#include "qdVerifierGeom/qdTCSijkGetter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
using namespace geoDef;
using Vector = mathdef::qdTVector3<double>;

constexpr double kPi = std::numbers::pi;

void ExpectNear(const Vector& a, const Vector& b)
{
    EXPECT_LT(Length(a - b), 1e-12) << a.x << ' ' << a.y << ' ' << a.z;
}

TEST(MakeArcFromBulge, RunsFromStartToEnd)
{
    // A positive bulge is the tangent of a quarter of the sweep: tan(pi / 8) = 0.414 gives pi / 2.
    // For a negative one the table expects the rest of the full turn, backwards: -0.414 gives -3
    // pi / 2.
    const double quarter = std::tan(kPi / 8);
    const struct
    {
        double bulge, sweep, radius;
        Vector center, middle;
    } cases[] = {
        {1, kPi, 1, {0, 0, 0}, {0, -1, 0}},
        {quarter, kPi / 2, std::sqrt(2), {0, 1, 0}, {0, 1 - std::sqrt(2), 0}},
        {-quarter, -3 * kPi / 2, std::sqrt(2), {0, 1, 0}, {0, 1 + std::sqrt(2), 0}},
        {-1, -kPi, 1, {0, 0, 0}, {0, 1, 0}},
        {1 / quarter, 3 * kPi / 2, std::sqrt(2), {0, -1, 0}, {0, -1 - std::sqrt(2), 0}},
        {-1 / quarter, -kPi / 2, std::sqrt(2), {0, -1, 0}, {0, std::sqrt(2) - 1, 0}},
    };
    for (const auto& c : cases)
    {
        // The normal has length 3, so the result must not depend on its length.
        const qdTArcCircle<double> arc = MakeArcFromBulge({-1, 0, 0}, {1, 0, 0}, {0, 0, 3}, c.bulge);
        EXPECT_NEAR(arc.GetBase().radius, c.radius, 1e-12);
        EXPECT_NEAR(arc.GetBase().sweepAngle, c.sweep, 1e-12);
        ExpectNear(arc.GetCoordSystem()->GetOrigin(), c.center);

        const qdTHelix<double> helix = MakeHelixFromArc(arc, 0.5);
        // Points are found by the angle from the arc's start, negative for a negative sweep. The
        // helix rises 0.5 per radian, so half a turn ends at 1.57.
        const Vector end = helix.GetPoint(c.sweep);
        ExpectNear(helix.GetPoint(0), {-1, 0, 0});
        ExpectNear(end, {1, 0, c.sweep * 0.5});
        ExpectNear(helix.GetPoint(c.sweep / 2), c.middle + Vector{0, 0, c.sweep * 0.25});
    }
}

TEST(MakeArcFromBulge, RefusesWhatIsNoArc)
{
    const struct
    {
        Vector end, normal;
        // The first case also has a bulge of 0, yet expects the message about the plane, so that
        // check must come first. In the last case both points are the same and the chord has no
        // direction.
        double bulge;
        const wchar_t* message;
    } cases[] = {
        {{1, 0, 1}, {0, 0, 1}, 0, L"start and end point must be in the same plane defined by normalToPlane"},
        {{1, 0, 0}, {0, 0, 1}, 1e-13, L"Zero bulge factor not allowed"},
        {{-1, 0, 0}, {0, 0, 1}, 1, L"Can not build orthogonal vector on base, base and direction are colinear"},
    };
    for (const auto& c : cases)
    {
        try
        {
            MakeArcFromBulge({-1, 0, 0}, c.end, c.normal, c.bulge);
            // Without this, a call that throws nothing would pass.
            ADD_FAILURE() << "nothing was thrown";
        }
        catch (const misc::qdException& e)
        {
            EXPECT_EQ(e.GetMessage(), misc::qdstring(c.message));
        }
    }
    EXPECT_THROW(MakeHelixFromArc(qdTArcCircle<double>({}, {}), 1), misc::qdException);
}

TEST(CoordSystem, MapsThereAndBack)
{
    const qdTijkCoordSystem3d<double> system({1, 2, 3}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
    // The local x axis is the global y axis, so one step along it leads from (1, 2, 3) to (1, 3,
    // 3).
    ExpectNear(system.LocalToGlobal({1, 0, 0}), {1, 3, 3});
    ExpectNear(system.ProjectOnAxes(system.LocalToGlobal({4, 5, 6})), {4, 5, 6});

    const auto copy = system.Clone();
    // Moving the clone must leave the original's origin alone, while the clone keeps the axes.
    copy->SetOrigin({});
    ExpectNear(system.GetOrigin(), {1, 2, 3});
    ExpectNear(copy->LocalToGlobal({1, 0, 0}), {0, 1, 0});
}
} // namespace
