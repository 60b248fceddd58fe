/*
 * Turns the way of a tool into a list of screw motions that follow it closely. The way is first
 * cut into equal parts, by the spindle angle if it is a thread, and each part is halved until the
 * screw between its ends meets the true frame half way or the depth limit is reached. Pieces come
 * out in the order of the movement, and neighbours share a frame.
 */
#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"

#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace Verifier::qdvMoveIntersection
{
namespace
{
int CountQuarterTurns(const qdvToolTrace& trace)
{
    const auto* const thread = dynamic_cast<const qdvThreadToolTrace*>(&trace);
    const double turn = thread ? thread->GetData().endSpindleAngle - thread->GetData().startSpindleAngle : 0;
    // The factor just below one keeps rounding noise from adding a part: a half turn gives 2 and
    // not 3, while 5 radians give 3.18 and so 4. Ways that aren't threads give 1.
    return std::max(static_cast<int>(std::ceil(std::abs(turn) / (std::numbers::pi / 2) * (1 - Math::Epsilon()))), 1);
}

/// Whether the screw motion from one end to the other passes through this frame half way.
bool IsAtMiddle(const qdvGeneralLinearToolTrace& ends, const Frame& frame, float tolerance)
{
    using Vector = cadcam::qdTPoint3d<double>;
    constexpr double kSameDirection = 1e-4;
    const MATH::Frame<double> ofScrew = SI::MakeScrew(ends, {}).GetMiddle(0.5);
    // Two axes are enough, as they fix the third. For unit vectors, the length of the difference
    // is nearly the angle in radians.
    const auto isTurnedAlike = [&](const Vector& axis)
    {
        const Vector direction(frame.rotation.Rotate(cadcam::qdTPoint3d<float>(axis)));
        return Length(ofScrew.rotation.Rotate(axis) - direction) <= kSameDirection;
    };
    return Length(ofScrew.position - Vector(frame.position)) <= tolerance && isTurnedAlike({1, 0, 0}) &&
           isTurnedAlike({0, 0, 1});
}
} // namespace

std::vector<ScrewPiece> DivideIntoScrews(const qdvToolTrace& way, float tolerance)
{
    constexpr int kDeepest = 8;
    std::vector<ScrewPiece> pieces;
    const auto divide = [&](const auto& self, const Frame& from, const Frame& to, float start, float end,
                            int depth) -> void
    {
        const float middle = std::midpoint(start, end);
        const qdvGeneralLinearToolTrace ends(from, to);
        const Frame half = way.GetPositionAt(middle);
        // At the depth limit a piece is taken even if it misses the tolerance, so one part gives
        // at most 256 pieces.
        if (depth == kDeepest || IsAtMiddle(ends, half, tolerance))
            return pieces.push_back({ends, {start, end}});
        self(self, from, half, start, middle, depth + 1);
        self(self, half, to, middle, end, depth + 1);
    };
    const int count = CountQuarterTurns(way);
    Frame from = way.GetStartPosition();
    for (int i = 0; i < count; ++i)
    {
        const float start = static_cast<float>(i) / static_cast<float>(count);
        const float end = static_cast<float>(i + 1) / static_cast<float>(count);
        const Frame to = way.GetPositionAt(end);
        divide(divide, from, to, start, end, 0);
        from = to;
    }
    return pieces;
}

float GetScrewTolerance(const Parameters& parameters)
{
    const float setting = parameters.settings.generalMeshToolTolerance;
    // A setting of zero or less selects a fiftieth of the precision, such as 0.002 for 0.1.
    return setting > 0 ? setting : parameters.workpiece->GetPrecision() / 50;
}
} // namespace Verifier::qdvMoveIntersection
