#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"

#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace Verifier::qdvMoveIntersection
{
namespace
{
constexpr float kRounding = 1e-6f;

int CountQuarterTurns(const qdvToolTrace& trace)
{
    const auto* const thread = dynamic_cast<const qdvThreadToolTrace*>(&trace);
    const double turn = thread ? thread->GetData().endSpindleAngle - thread->GetData().startSpindleAngle : 0;
    return std::max(static_cast<int>(std::ceil(std::abs(turn) / (std::numbers::pi / 2) * (1 - kRounding))), 1);
}

class ScrewDivider
{
public:
    ScrewDivider(const qdvToolTrace& way, float tolerance, std::vector<ScrewPiece>& pieces)
        : m_way(way), m_tolerance(tolerance), m_pieces(pieces)
    {
    }

    void Divide(const Frame& from, const Frame& to, float start, float end, int depth = 0)
    {
        constexpr int kDeepest = 8;
        const float middle = std::midpoint(start, end);
        const qdvGeneralLinearToolTrace ends(from, to);
        const Frame half = m_way.GetPositionAt(middle);
        if (depth == kDeepest || IsAtMiddle(ends, half))
            return m_pieces.push_back({ends, {start, end}});
        Divide(from, half, start, middle, depth + 1);
        Divide(half, to, middle, end, depth + 1);
    }

private:
    bool IsAtMiddle(const qdvGeneralLinearToolTrace& ends, const Frame& frame) const
    {
        using Vector = cadcam::qdTPoint3d<double>;
        constexpr double kSameDirection = 1e-4;
        const MATH::Frame<double> ofScrew = SI::MakeScrew(ends, {}).GetMiddle(0.5);
        const auto isTurnedAlike = [&](const Vector& axis)
        {
            const Vector direction(frame.rotation.Rotate(cadcam::qdTPoint3d<float>(axis)));
            return Length(ofScrew.rotation.Rotate(axis) - direction) <= kSameDirection;
        };
        return Length(ofScrew.position - Vector(frame.position)) <= m_tolerance && isTurnedAlike({1, 0, 0}) &&
               isTurnedAlike({0, 0, 1});
    }

    const qdvToolTrace& m_way;
    const float m_tolerance;
    std::vector<ScrewPiece>& m_pieces;
};
} // namespace

std::vector<ScrewPiece> DivideIntoScrews(const qdvToolTrace& way, float tolerance)
{
    std::vector<ScrewPiece> pieces;
    ScrewDivider divider(way, tolerance, pieces);
    const int count = CountQuarterTurns(way);
    Frame from = way.GetStartPosition();
    for (int i = 0; i < count; ++i)
    {
        const float start = static_cast<float>(i) / static_cast<float>(count);
        const float end = static_cast<float>(i + 1) / static_cast<float>(count);
        const Frame to = way.GetPositionAt(end);
        divider.Divide(from, to, start, end);
        from = to;
    }
    return pieces;
}

float GetScrewTolerance(const Parameters& parameters)
{
    const float setting = parameters.settings.generalMeshToolTolerance;
    return setting > 0 ? setting : parameters.workpiece->GetPrecision() / 50;
}
} // namespace Verifier::qdvMoveIntersection
