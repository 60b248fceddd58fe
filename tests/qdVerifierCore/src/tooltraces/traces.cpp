/*
 * Checks the traces along which a tool moves, from their creation to their use. Creator turns a
 * move into a trace, qdvToolTraceCloner copies it, qdvToolTraceShrinking reduces it to a part of
 * its way, and the functions of ToolTraceUtil classify and measure it. A qdvToolMove finally owns
 * a trace together with its parameters. Kinds supplies one trace of each supported kind, so that
 * many tests can run over all of them, while OtherHelix stands for a type that the dispatching
 * code does not know.
 */
#include "qdVerifierCore/src/tooltraces/ToolTraceCreator.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceShrinking.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "tests/GetError.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Frame = MATH::Frame<float>;
using Quaternion = MATH::Quaternion<float>;
using Vector = cadcam::qdTPoint3d<float>;
using ToolTraceUtil::qdvToolTraceType;

constexpr float kPi = std::numbers::pi_v<float>;
constexpr Vector kZ{0, 0, 1};

void ExpectNear(const Vector& a, const Vector& b, float tolerance = 1e-4f)
{
    EXPECT_LE(Length(a - b), tolerance) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' '
                                        << b.z;
}

// The rotations are compared by what they do to the x and the z axis, since two directions fix a
// rotation. Comparing the quaternions would fail for q and -q, which turn everything alike.
void ExpectNear(const Frame& a, const Frame& b, float tolerance = 1e-4f)
{
    ExpectNear(a.position, b.position, tolerance);
    for (const Vector& v : {Vector{1, 0, 0}, kZ})
        ExpectNear(a.rotation.Rotate(v), b.rotation.Rotate(v), tolerance);
}

/// A helix of neither kind.
struct OtherHelix : qdvHelixToolTrace
{
    Frame GetEndPosition() const override { return {}; }
    Frame GetPositionAt(float) const override { return {}; }
};

// Position and orientation both differ between start and end, and the start lies 10 from the z
// axis but the end 12. The angles are in degrees.
const Frame kStart{{10, 0, 0}, Quaternion::FromAxisAngle(20, {1, 0, 0})};
const Frame kEnd{{0, 12, 5}, Quaternion::FromAxisAngle(40, {1, 1, 0})};

/// One trace of each kind.
struct Kinds
{
    qdvGeneralLinearToolTrace generalLinear{kStart, kEnd};
    qdvRevolvedLinearToolTrace revolvedLinear{kStart.position, kStart.GetAxis(), kEnd.position, kEnd.GetAxis()};
    qdvTwoPointHelixToolTrace twoPointHelix{kStart, {0, 0, 1}, {0, 0, 2}, kEnd};
    qdvSweepHelixToolTrace sweepHelix{kStart, {0, 0, 1}, {0, 0, 2}, 500, -8, 3};
    // The spindle angles are in radians: from 1 to -9 is a turn of 10, about 1.6 revolutions,
    // against the direction of the other threads below.
    qdvThreadToolTrace thread{kStart, {{13, 0, 5}, kEnd.rotation}, 1, -9, VerifierUtil::Z_AXIS};
    qdvOldThreadToolTrace oldThread{kStart, kEnd, 1.5f, 0.7f, VerifierUtil::Z_AXIS, false};

    std::vector<const qdvToolTrace*> GetAll() const
    {
        // The order is that of the values of qdvToolTraceType, from 1 on, and differs from the
        // order of the members. CopiesEveryKind counts along with it, so a new kind has to be put
        // in its place.
        return {&generalLinear, &revolvedLinear, &oldThread, &twoPointHelix, &sweepHelix, &thread};
    }
};

TEST(qdvToolTraceCloner, CopiesEveryKind)
{
    const Kinds kinds;
    qdvToolTraceCloner cloner;
    std::int32_t type = 1;
    for (const qdvToolTrace* trace : kinds.GetAll())
    {
        EXPECT_EQ(static_cast<std::int32_t>(ToolTraceUtil::GetToolTraceType(*trace)), type++);
        const auto owned = qdvToolTraceCloner::CloneUnsafe(*trace);
        const auto shared = qdvToolTraceCloner::Clone(*trace);
        // The three ways of copying differ in who owns the result: the cloner itself, the caller
        // alone, or several holders.
        for (const qdvToolTrace* copy : {&cloner.CloneAsMember(*trace), &*owned, &*shared})
        {
            EXPECT_NE(copy, trace);
            EXPECT_EQ(ToolTraceUtil::GetToolTraceType(*copy), ToolTraceUtil::GetToolTraceType(*trace));
            // A copy must give exactly the same frames, so no tolerance is allowed here.
            for (const float t : {0.f, 0.3f, 1.f})
                EXPECT_EQ(copy->GetPositionAt(t), trace->GetPositionAt(t));
            EXPECT_EQ(copy->GetEndPosition(), trace->GetEndPosition());
        }
    }
}

TEST(qdvToolTraceCloner, KeepsOneCopyOfEachKind)
{
    const Kinds kinds;
    const qdvGeneralLinearToolTrace other(kEnd, kStart);
    qdvToolTraceCloner cloner;
    const qdvToolTrace& first = cloner.CloneAsMember(kinds.generalLinear);
    cloner.CloneAsMember(kinds.revolvedLinear);
    EXPECT_EQ(first.GetEndPosition(), kEnd);
    // The cloner has one place for each kind. Copying a revolved trace leaves the general one
    // alone, but copying another general one overwrites it, so the reference obtained first now
    // shows the new trace. A caller that needs the old one longer has to use Clone or CloneUnsafe.
    EXPECT_EQ(&cloner.CloneAsMember(other), &first);
    EXPECT_EQ(first.GetEndPosition(), kStart);
}

TEST(ToolTraces, OtherHelicesAreErrors)
{
    const OtherHelix helix;
    EXPECT_EQ(GetError([&] { qdvToolTraceCloner().CloneAsMember(helix); }),
        "Verifier::qdvToolTraceCloner::CloneAsMember::Dispatcher::Visit: Unknown qdvToolTrace!");
    EXPECT_EQ(GetError([&] { qdvToolTraceCloner::CloneUnsafe(helix); }),
        "Verifier::qdvToolTraceCloner::CloneUnsafe::Dispatcher::Visit: Unknown qdvToolTrace!");
    EXPECT_EQ(GetError([&] { ToolTraceUtil::TipIsMovingStartOrientationDownwards(helix, 0, false); }),
        "Unknown tool-trace in TipIsMovingStartOrientationDownwards!");
    // Shrink changes its argument, so the constant helix above cannot be used.
    OtherHelix changing;
    EXPECT_EQ(GetError([&] { qdvToolTraceShrinking::Shrink(changing, 0, 1); }),
        "Unknown qdvToolTrace type in qdvToolTraceShrinking::Shrink!");
    // Classifying does not throw: an unknown helix has a type of its own and does not count as a
    // thread.
    EXPECT_EQ(ToolTraceUtil::GetToolTraceType(helix), qdvToolTraceType::UnknownHelix);
    EXPECT_FALSE(ToolTraceUtil::IsHelixThreadCut(helix));
}

TEST(qdvToolTraceShrinking, KeepsTheWayInBetween)
{
    const Kinds kinds;
    // Ranges that reach beyond the trace are clamped to 0 and 1, and an empty range leaves a
    // single point.
    for (const qdvToolTrace* trace : kinds.GetAll())
        for (const auto& [from, to] : {std::pair(0.f, 1.f), {-0.5f, 0.5f}, {0.25f, 0.75f}, {0.6f, 2.f}, {0.4f, 0.4f}})
        {
            // Shrink works in place, so each range needs a fresh copy of the whole trace.
            const auto part = qdvToolTraceCloner::CloneUnsafe(*trace);
            qdvToolTraceShrinking::Shrink(*part, from, to);
            const float start = std::max(from, 0.f);
            const float end = std::min(to, 1.f);
            // Places on the part are mapped back to the whole: for {-0.5, 0.5} the part covers 0
            // to 0.5, so its middle lies at 0.25 of the whole.
            for (const float t : {0.f, 0.5f, 1.f})
                ExpectNear(
                    part->GetPositionAt(t).position, trace->GetPositionAt(std::lerp(start, end, t)).position, 1e-3f);
        }
    qdvGeneralLinearToolTrace trace(kStart, kEnd);
    EXPECT_EQ(GetError([&] { qdvToolTraceShrinking::Shrink(trace, 0.6f, 0.4f); }),
        "tStart <= tEnd not assured in qdvToolTraceShrinking::Shrink!");
    // The range is checked before anything is changed, so the trace is still whole after the
    // error.
    EXPECT_EQ(trace.GetEndPosition(), kEnd);
}

// An insert is thin: whatever its ways leave out between them stays in the groove.
TEST(qdvToolTraceShrinking, LeavesNothingBetweenPartsOfAThread)
{
    // Both threads go 27 down with about 13.5 revolutions: 84.7 radians for the first, and 27
    // divided by a pitch of 2 for the second. Each of the 26 parts thus covers a little more than
    // half a revolution.
    const qdvThreadToolTrace byAngles({{9.08f, 0, 33}, {}}, {{9.08f, 0, 6}, {}}, 0.3f, 85, VerifierUtil::Z_AXIS);
    const qdvOldThreadToolTrace byPitch(
        {{9.08f, 0, 33}, {}}, {{9.08f, 0, 6}, {}}, 2, 0.7f, VerifierUtil::Z_AXIS, false);
    for (const qdvToolTrace* thread : std::initializer_list<const qdvToolTrace*>{&byAngles, &byPitch})
    {
        Frame last = thread->GetStartPosition();
        for (int i = 0; i < 26; ++i)
        {
            const auto part = qdvToolTraceCloner::CloneUnsafe(*thread);
            qdvToolTraceShrinking::Shrink(*part, i / 26.f, (i + 1) / 26.f);
            // The comparison is exact. The end of one part and the start of the next come from the
            // same quotient, (i + 1) / 26, and have to give the same frame bit by bit, as even a
            // small gap would leave material between them.
            EXPECT_EQ(part->GetStartPosition(), last) << i;
            last = part->GetEndPosition();
        }
        EXPECT_EQ(last, thread->GetEndPosition());
    }
}

TEST(qdvPosition, CleansItsAxis)
{
    // In x and y, amounts below 1e-6 become zero, while 1e-6 itself stays. The z component is kept
    // however small it is, and the axis is not normalized. If nothing remains, the axis becomes z.
    const struct
    {
        Vector axis;
        Vector cleaned;
    } cases[] = {{{5e-7f, -2e-7f, 0}, {0, 0, 1}}, {{5e-7f, 0, 0.3f}, {0, 0, 0.3f}}, {{1e-6f, 0, 0}, {1e-6f, 0, 0}},
        {{0, 0, 1e-7f}, {0, 0, 1e-7f}}, {{}, {0, 0, 1}}};
    for (const auto& [axis, cleaned] : cases)
        EXPECT_EQ(qdvRevolvedLinearToolTrace({}, axis, {}, {}).GetStartAxisPosition().axis, cleaned);
}

// The spindle turns under the straight way of the machine.
TEST(qdvThreadToolTrace, IsAHelixToTheStock)
{
    const qdvThreadToolTrace thread({{10, 0, 0}, {}}, {{10, 0, -5}, {}}, 0, 2 * kPi, VerifierUtil::Z_AXIS);
    ExpectNear(thread.GetEndPosition().position, {10, 0, -5});
    // The machine moves straight down at x = 10 while the stock turns. Seen from the stock, the
    // tool goes round the other way: after a quarter of the turn it is at y = -10, after half of
    // it at x = -10.
    ExpectNear(thread.GetPositionAt(0.5f).position, {-10, 0, -2.5f});
    ExpectNear(thread.GetPositionAt(0.25f).position, {0, -10, -1.25f});

    // Without angles the end is taken as seen from the stock. To reach y = 10 from x = 10 the
    // spindle has to turn by -90 degrees, and on the machine the tool just goes straight down.
    const qdvThreadToolTrace fromStock({{10, 0, 0}, {}}, {{0, 10, -5}, {}}, VerifierUtil::Z_AXIS);
    EXPECT_NEAR(fromStock.GetData().endSpindleAngle, -kPi / 2, 1e-6);
    ExpectNear(fromStock.GetData().machineEnd.position, {10, 0, -5});
    ExpectNear(qdvThreadToolTrace::TurnIntoTurningPlane({{0, 10, 0}, {}}, VerifierUtil::Z_AXIS).position, {10, 0, 0});
    // The value 3 names no spindle axis.
    EXPECT_ANY_THROW(qdvThreadToolTrace(kStart, kEnd, static_cast<VerifierUtil::StockSpindleAxis>(3)));
}

// The radius grows from the turning axis outwards, as in a facing cut.
TEST(qdvOldThreadToolTrace, StartsOnTheTurningAxis)
{
    for (const float pitch : {0.f, 2.f})
    {
        const qdvOldThreadToolTrace facing({}, {{0, 8, 0}, {}}, pitch, 0, VerifierUtil::Z_AXIS, false);
        // The start has no direction around the axis, so just the distance from it is checked:
        // half of the way gives half of the radius, with or without a pitch.
        EXPECT_NEAR(Length(facing.GetPositionAt(0.5f).position), 4, 1e-4);
        EXPECT_NEAR(Length(facing.GetEndPosition().position), 8, 1e-4);
    }
}

TEST(ToolTraceUtil, MeasuresTheWayOfTheTip)
{
    const Kinds kinds;
    for (const qdvToolTrace* trace : kinds.GetAll())
    {
        // The expected length is the sum of 3000 short chords. It comes out slightly too small on
        // curves, which the tolerance of one percent covers.
        double length = 0;
        constexpr int kSteps = 3000;
        for (int i = 0; i < kSteps; ++i)
            length += Length(
                trace->GetPositionAt((i + 1.f) / kSteps).position - trace->GetPositionAt(float(i) / kSteps).position);
        EXPECT_NEAR(ToolTraceUtil::ComputeTipTranslationLength(*trace), length, 0.01 * length);
    }
    const Frame near{{10, 0, 0}, {}};
    const Frame far{{10, 0, -5}, {}};
    // A helix unrolls into the long side of a right triangle. One revolution at radius 10 gives
    // hypot(62.83, 5), about 63.03, and without a turn the straight way of 5 remains.
    for (const float turn : {0.f, 2 * kPi})
        EXPECT_NEAR(
            ToolTraceUtil::ComputeTipTranslationLength(qdvThreadToolTrace(near, far, 0, turn, VerifierUtil::Z_AXIS)),
            std::hypot(10 * turn, 5), 1e-3);
}

TEST(ToolTraceUtil, KnowsHowAToolPlunges)
{
    // The tool plunges when it moves against its axis: {-3, 0, -4} is -5 times {0.6, 0, 0.8}. A
    // planar move is at right angles to the axis. The last way goes down as well, but sideways
    // too, so it is none of the three.
    const struct
    {
        Vector way;
        Vector axis;
        bool isAlong;
        bool isPlunging;
        bool isPlanar;
    } cases[] = {{{0, 0, -10}, kZ, true, true, false}, {{0, 0, 10}, kZ, true, false, false},
        {{1, 0, 0}, kZ, false, false, true}, {{0, 0, 10}, {0, 0, -1}, true, true, false},
        {{-3, 0, -4}, {0.6f, 0, 0.8f}, true, true, false}, {{-3, 1, -4}, {0.6f, 0, 0.8f}, false, false, false}};
    for (const auto& [way, axis, isAlong, isPlunging, isPlanar] : cases)
    {
        const qdvRevolvedLinearToolTrace trace({1, 2, 3}, axis, Vector{1, 2, 3} + way, axis);
        EXPECT_EQ(ToolTraceUtil::IsMovingAlongToolAxis(trace), isAlong);
        EXPECT_EQ(ToolTraceUtil::IsPlungingAlongToolAxis(trace), isPlunging);
        EXPECT_EQ(ToolTraceUtil::ClassifyRevolvedTrace(trace).planarFromAbove, isPlanar);
        EXPECT_EQ(ToolTraceUtil::IsMoveWithinToolAxisPlane(trace, 1e-5f), isPlanar);
        // Of these ways, just the one that pulls the tool straight back along its axis is not
        // downwards. The sideways one counts as downwards too.
        EXPECT_EQ(ToolTraceUtil::TipIsMovingStartOrientationDownwards(trace, 1e-5f, true), isPlunging || !isAlong);
    }
    // A tool that stays where it is counts as moving downwards, even with a tolerance of zero.
    const qdvRevolvedLinearToolTrace still({}, kZ, {}, kZ);
    EXPECT_TRUE(ToolTraceUtil::TipIsMovingStartOrientationDownwards(still, 0, true));
}

TEST(ToolTraceUtil, FindsAChangeOfOrientation)
{
    const auto changes = [](float from, float to, const Vector& axis, float tolerance)
    {
        return ToolTraceUtil::HasOrientationChange(
            qdvGeneralLinearToolTrace(
                {{}, Quaternion::FromAxisAngle(from, axis)}, {{}, Quaternion::FromAxisAngle(to, axis)}),
            tolerance);
    };
    EXPECT_FALSE(changes(0, 0.5f, kZ, 1));
    // A turn around z counts too, although it leaves the direction of that axis unchanged.
    EXPECT_TRUE(changes(0, 2, kZ, 1));
    // Subtracting the angles would give 359.6, so the two rotations have to be compared
    // themselves.
    EXPECT_FALSE(changes(179.8f, -179.8f, kZ, 1)); // 0.4 degrees apart
    EXPECT_TRUE(changes(0, 1, {1, 0, 0}, 0.01f));
}

TEST(Creator, MakesTheTraceOfEachMove)
{
    using VerifierUtil::Z_AXIS;
    const VerifierUtil::qdThreadMove thread(kStart, kEnd, 1, 2);
    // The creator has to go by the actual type of the object and not by that of the reference, or
    // the thread would become a linear trace.
    const VerifierUtil::qdLinearMove& linearView = thread; // still a thread
    const VerifierUtil::qdCircularMove circular(kStart, kEnd, {}, kZ);
    const VerifierUtil::qdCircularSweepMove sweep(kStart, 90, {}, kZ, 10, 0);

    ToolTraceUtil::Creator creator;
    const auto typeOf = [&](const VerifierUtil::qdMove& move)
    {
        const qdvToolTrace& trace = creator.CreateFromMove(move, Z_AXIS);
        // The moves are passed by reference, so comparing addresses tells whether this is the
        // thread.
        EXPECT_EQ(ToolTraceUtil::GetToolTraceType(trace) == qdvToolTraceType::Thread, &move == &linearView);
        return ToolTraceUtil::GetToolTraceType(trace);
    };
    EXPECT_EQ(typeOf(linearView), qdvToolTraceType::Thread);
    EXPECT_EQ(typeOf(circular), qdvToolTraceType::TwoPointHelix);
    EXPECT_EQ(typeOf(sweep), qdvToolTraceType::SweepHelix);
    const Frame end = creator.CreateFromMove(sweep, Z_AXIS).GetEndPosition();
    // A sweep of 90 degrees around z leads from x = 10 to y = 10, while the move climbs by 10. The
    // orientation stays that of the start.
    ExpectNear(end, {{0, 10, 10}, kStart.rotation});

    const qdvToolTrace& first = creator.CreateFromMove(VerifierUtil::qdLinearMove(kStart, kEnd), Z_AXIS);
    // The creator reuses its trace of each kind, so a reference shows the new move as soon as
    // another one of that kind is created.
    EXPECT_EQ(&creator.CreateFromMove(VerifierUtil::qdLinearMove(kEnd, kStart), Z_AXIS), &first);
    EXPECT_EQ(first.GetEndPosition(), kStart);
    // The centre lies on the end, so the radius there is zero.
    const VerifierUtil::qdCircularMove withoutRadius(kStart, kEnd, kEnd.position, {0, 0, 1});
    EXPECT_EQ(GetError([&] { creator.CreateFromMove(withoutRadius, Z_AXIS); }),
        "An arc needs a normal, and a centre apart from its start and its end");
    EXPECT_EQ(GetError([&] { creator.CreateFromMove(VerifierUtil::qdMove(), Z_AXIS); }),
        "Verifier::ToolTraceUtil::Creator::CreateFromMove: Unknown type with base qdMove found!");
}

TEST(qdvToolMove, OwnsItsTraceAndLivesAsLongAsItsHolders)
{
    boost::intrusive_ptr<qdvToolMove> move;
    {
        const Kinds kinds;
        qdvAdditionalMoveParameters parameters;
        parameters.EnableVolumeTracking(true);
        // The trace and the parameters end with this block, so the move has to hold copies for the
        // checks below.
        move = new qdvToolMove(kinds.thread, parameters);
    }
    const boost::intrusive_ptr<const qdvToolMove> other = move;
    EXPECT_EQ(other->GetRefCount(), 2u);
    move.reset();
    // The first holder is gone here, and the remaining one has to keep the move alive.
    EXPECT_EQ(other->GetTrace().GetPositionAt(0.5f), Kinds().thread.GetPositionAt(0.5f));
    EXPECT_TRUE(other->GetParameters().IsVolumeTrackingEnabled());
    EXPECT_FALSE(other->GetParameters().IsEngagementTrackingEnabled());
    // A move made without a trace can exist, but asking it for one throws.
    EXPECT_ANY_THROW(qdvToolMove().GetTrace());
}
} // namespace
} // namespace Verifier
