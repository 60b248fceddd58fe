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
    ScrewDivider(const qdvToolTrace& thread, float tolerance, std::vector<ScrewPiece>& pieces)
        : m_thread(thread), m_tolerance(tolerance), m_pieces(pieces)
    {
    }

    void Divide(const Frame& from, const Frame& to, float start, float end, int depth = 0)
    {
        constexpr int kDeepest = 8;
        const float middle = std::midpoint(start, end);
        const qdvGeneralLinearToolTrace ends(from, to);
        const Frame half = m_thread.GetPositionAt(middle);
        if (depth == kDeepest || IsAtMiddle(ends, half))
            return m_pieces.push_back({ends, {start, end}});
        Divide(from, half, start, middle, depth + 1);
        Divide(half, to, middle, end, depth + 1);
    }

private:
    bool IsAtMiddle(const qdvGeneralLinearToolTrace& ends, const Frame& frame) const
    {
        constexpr double kSameAxis = 1e-4;
        const MATH::Frame<double> ofScrew = SI::MakeScrew(ends, {}).GetMiddle(0.5);
        const auto getDistance = [](const cadcam::qdTPoint3d<double>& a, const cadcam::qdTPoint3d<float>& b)
        { return Length(a - cadcam::qdTPoint3d<double>(b)); };
        return getDistance(ofScrew.position, frame.position) <= m_tolerance &&
               getDistance(ofScrew.GetAxis(), frame.GetAxis()) <= kSameAxis;
    }

    const qdvToolTrace& m_thread;
    const float m_tolerance;
    std::vector<ScrewPiece>& m_pieces;
};
} // namespace

std::vector<ScrewPiece> DivideIntoScrews(const qdvToolTrace& thread, float tolerance)
{
    std::vector<ScrewPiece> pieces;
    ScrewDivider divider(thread, tolerance, pieces);
    const int count = CountQuarterTurns(thread);
    Frame from = thread.GetStartPosition();
    for (int i = 0; i < count; ++i)
    {
        const float start = static_cast<float>(i) / static_cast<float>(count);
        const float end = static_cast<float>(i + 1) / static_cast<float>(count);
        const Frame to = thread.GetPositionAt(end);
        divider.Divide(from, to, start, end);
        from = to;
    }
    return pieces;
}

float GetThreadTolerance(const Parameters& parameters)
{
    constexpr float kShareOfPrecision = 0.02f;
    return kShareOfPrecision * parameters.workpiece->GetPrecision();
}
} // namespace Verifier::qdvMoveIntersection
