#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"

#include "foundation/Require.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

namespace Verifier::ToolTraceUtil
{
namespace
{
using Frame = qdvToolTrace::Frame;
using Pieces = std::vector<qdvGeneralLinearToolTrace>;

constexpr double kMostPieces = 1e6; ///< a machine would need hours for more, and so would the simulation

/// Throws if there are too many pieces, or if the number is NaN.
void RequireSoundCount(double pieces, const std::string& what)
{
    if (!(pieces < kMostPieces))
        misc::ThrowException(
            ("Verifier::ToolTraceUtil::ConvertToGeneralLinearToolTrace: The " + what + " has too many turns!").c_str());
}

template <class GetFrame>
void AppendSteps(const GetFrame& getFrame, double steps, const std::string& what, Pieces& pieces)
{
    RequireSoundCount(steps, what);
    const auto count = static_cast<int>(std::ceil(steps * (1 - Math::Epsilon())));
    pieces.reserve(count);
    Frame from = getFrame(0);
    for (int i = 1; i <= count; ++i)
    {
        const Frame to = getFrame(i < count ? static_cast<float>(i / steps) : 1);
        pieces.emplace_back(from, to);
        from = to;
    }
}

/// Into how many pieces an arc has to be divided for the far end of the tool alone. On the arc the whole frame turns
/// evenly, so a tilted axis goes round a cone, while on each piece it takes the shortest way. Half way through a piece,
/// the two are as far apart as an arc and its chord.
double CountPiecesOfTurn(const qdvToolTrace& arc, float deviation, float reach)
{
    constexpr double kSameAxis = 1e-6; // frames have single precision
    const Frame start = arc.GetStartPosition();
    const auto turn = SI::MakeScrew(qdvGeneralLinearToolTrace(start, arc.GetEndPosition()), {}).turn;
    const cadcam::qdTPoint3d<double> axis(start.GetAxis());
    const double swing = Length(Cross(turn, axis));
    return swing > kSameAxis ? std::sqrt(reach * swing * std::abs(Dot(turn, axis)) / (8 * deviation)) : 0;
}

/// Divides an arc or helix. Each whole turn is divided at the same angles: otherwise the walls of successive turns
/// would differ slightly, and nails close to the wall would end half way up.
template <class StepInterpolator>
void AppendArc(const StepInterpolator& way, double turns, Pieces& pieces)
{
    AppendSteps([&way](float time) { return way.GetFrame(time); }, std::ceil(way.GetStepCount() / turns) * turns, "arc",
        pieces);
}

/// One piece for every three degrees of the spindle. Returns the greatest distance between the pieces and the thread.
float AppendThread(const qdvThreadToolTrace& thread, Pieces& pieces)
{
    constexpr double kStep = 3 * std::numbers::pi / 180;
    const double turn = std::abs(thread.GetData().endSpindleAngle - thread.GetData().startSpindleAngle);
    const double steps = std::max(1., std::ceil(turn / kStep * (1 - Math::Epsilon())));
    AppendSteps([&thread](float time) { return thread.GetPositionAt(time); }, steps, "thread", pieces);
    return thread.GetLargestRadius() * static_cast<float>(1 - std::cos(turn / steps / 2));
}

/// One piece without length for each position where the tool touches the stock.
void AppendMarks(const qdvOldThreadToolTrace& thread, Pieces& pieces)
{
    const VerifierUtil::qdvLinearCutInterpolator way(thread.GetData().machineStart, thread.GetData().machineEnd);
    const float length = way.GetLength();
    const float pitch = std::abs(thread.GetPitch());
    RequireSoundCount(length / pitch, "thread");
    const float offset = std::fmod(thread.GetOffset(), pitch);
    const float first = offset < -Math::Epsilon()           ? offset + pitch
                        : offset >= pitch - Math::Epsilon() ? offset - pitch
                                                            : offset;
    for (int i = 0; first + i * pitch <= length + Math::Epsilon(); ++i)
    {
        const Frame mark = length > Math::Epsilon() ? way.GetFrame(std::clamp((first + i * pitch) / length, 0.f, 1.f))
                                                    : thread.GetOldStartFrame();
        pieces.emplace_back(mark, mark);
    }
}

float AppendOldThread(const qdvOldThreadToolTrace& thread, Pieces& pieces)
{
    if (thread.HasPitch() && !thread.HasMarks())
        return AppendThread(thread, pieces);
    if (thread.HasPitch())
        AppendMarks(thread, pieces);
    else
        pieces.emplace_back(thread.GetData().machineStart, thread.GetData().machineEnd);
    return 0;
}
} // namespace

float GetArcTolerance(const qdvWorkpiece& workpiece)
{
    return std::min(workpiece.GetRequestedPrecision() / 10, 1e-4f * workpiece.GetMaxExtent());
}

float ConvertToGeneralLinearToolTrace(
    const qdvToolTrace& trace, Pieces& pieces, const qdvWorkpiece& workpiece, float reach)
{
    pieces.clear();
    return VisitToolTrace(
        trace,
        [&](const qdvLinearToolTrace& linear)
        {
            pieces.emplace_back(linear.GetStartPosition(), linear.GetEndPosition());
            return 0.f;
        },
        [&](const qdvOldThreadToolTrace& thread)
        {
            misc::Require(!thread.HasMarks() || !thread.HasPitch() || workpiece.IsExtendedModel(),
                "Threading is only supported for 5axis model!");
            return AppendOldThread(thread, pieces);
        },
        [&](const qdvThreadToolTrace& thread) { return AppendThread(thread, pieces); },
        [&](const qdvHelixToolTrace& arc)
        {
            const float tolerance = GetArcTolerance(workpiece);
            const float reachInStock = std::min(reach, 2 * workpiece.GetMaxExtent()); // wires may be endless
            DivideArc(arc, tolerance, pieces, reachInStock);
            return tolerance;
        });
}

void DivideArc(const qdvToolTrace& arc, float deviation, Pieces& pieces, float reach)
{
    constexpr float kLargestStepAngle = 1;
    pieces.clear();
    VisitToolTrace(
        arc,
        [&](const qdvTwoPointHelixToolTrace& helix)
        {
            const VerifierUtil::qdvArcCutStepInterpolator way(0, helix.GetStartPosition(), helix.GetEndPosition(),
                helix.GetCenter(), helix.GetNormal(), deviation, kLargestStepAngle);
            // The deviations of the tip and of the turn add up, and they fall with the square of the count.
            const double count = std::hypot(way.GetStepCount(), CountPiecesOfTurn(helix, deviation, reach));
            AppendSteps([&way](float time) { return way.GetFrame(time); }, std::ceil(count), "arc", pieces);
        },
        [&](const qdvSweepHelixToolTrace& helix)
        {
            AppendArc(VerifierUtil::qdvArcSweepCutStepInterpolator(0, helix.GetStartPosition(), helix.GetSweepAngle(),
                          helix.GetCenter(), helix.GetNormal(), helix.GetHeight(), helix.GetRadiusChange(), deviation,
                          kLargestStepAngle),
                std::max(std::abs(helix.GetSweepAngle()) / 360, 1.f), pieces);
        },
        [](const qdvToolTrace&) { misc::ThrowException("Unknown toolTrace in ConvertToGeneralLinearToolTrace!"); });
}
} // namespace Verifier::ToolTraceUtil
