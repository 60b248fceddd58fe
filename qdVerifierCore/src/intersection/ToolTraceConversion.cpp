#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"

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

constexpr float kRounding = 1e-6f;
constexpr double kMostPieces = 1e6; ///< a machine that is meant to make more would be at it for hours, and so would we

/// Also false for what is no number.
bool IsSoundCount(double pieces)
{
    return pieces < kMostPieces;
}

[[noreturn]] void ThrowTooMany(const std::string& what)
{
    misc::ThrowException(
        ("Verifier::ToolTraceUtil::ConvertToGeneralLinearToolTrace: The " + what + " has too many turns!").c_str());
}

float GetChordTolerance(const qdvWorkpiece& workpiece)
{
    return std::min(workpiece.GetRequestedPrecision() / 10, 1e-4f * workpiece.GetMaxExtent());
}

/// In radians about the normal.
double GetTurn(const qdvHelixToolTrace& helix)
{
    const float degrees = VisitToolTrace(
        helix, [](const qdvTwoPointHelixToolTrace& arc) { return arc.MakeInterpolator().GetSweepAngle(); },
        [](const qdvSweepHelixToolTrace& arc) { return arc.GetSweepAngle(); }, [](const qdvToolTrace&) { return 0.f; });
    return degrees * std::numbers::pi / 180;
}

/// After each whole turn the same steps come again: nails beside a wall would end half-way up if turns left it
/// elsewhere.
template <class StepInterpolator>
void AppendSteps(const StepInterpolator& way, double turns, Pieces& pieces)
{
    turns = std::max(turns, 1.);
    const double steps = std::ceil(way.GetStepCount() / turns) * turns;
    if (!IsSoundCount(steps))
        ThrowTooMany("arc");
    const auto count = static_cast<int>(std::ceil(steps * (1 - kRounding)));
    pieces.reserve(count);
    Frame from = way.GetFrame(0);
    for (int i = 1; i <= count; ++i)
    {
        const Frame to = way.GetFrame(i < count ? static_cast<float>(i / steps) : 1);
        pieces.emplace_back(from, to);
        from = to;
    }
}

/// One piece for every three degrees of the spindle. Returns how far they leave the thread.
float AppendThread(const qdvThreadToolTrace& thread, Pieces& pieces)
{
    constexpr double kStep = 3 * std::numbers::pi / 180;
    const double turn = std::abs(thread.GetData().endSpindleAngle - thread.GetData().startSpindleAngle);
    const double steps = std::max(1., std::ceil(turn / kStep * (1 - kRounding)));
    if (!IsSoundCount(steps))
        ThrowTooMany("thread");

    const auto count = static_cast<std::size_t>(steps);
    pieces.reserve(count);
    Frame from = thread.GetStartPosition();
    for (std::size_t i = 1; i <= count; ++i)
    {
        const Frame to = thread.GetPositionAt(static_cast<float>(i / steps));
        pieces.emplace_back(from, to);
        from = to;
    }
    return thread.GetLargestRadius() * static_cast<float>(1 - std::cos(turn / steps / 2));
}

/// One piece without length where the tool touches the stock.
void AppendMarks(const qdvOldThreadToolTrace& thread, Pieces& pieces)
{
    const VerifierUtil::qdvLinearCutInterpolator way(
        thread.GetStartFrameInTurningPlane(), thread.GetEndFrameInTurningPlane());
    const float length = way.GetLength();
    const float pitch = std::abs(thread.GetPitch());
    if (!IsSoundCount(length / pitch))
        ThrowTooMany("thread");
    const float offset = std::fmod(thread.GetOffset(), pitch);
    const float first = offset < -kRounding ? offset + pitch : offset >= pitch - kRounding ? offset - pitch : offset;
    for (int i = 0; first + i * pitch <= length + kRounding; ++i)
    {
        const Frame mark = length > kRounding ? way.GetFrame(std::clamp((first + i * pitch) / length, 0.f, 1.f))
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
        pieces.emplace_back(thread.GetStartFrameInTurningPlane(), thread.GetEndFrameInTurningPlane());
    return 0;
}
} // namespace

float ConvertToGeneralLinearToolTrace(
    const qdvToolTrace& trace, Pieces& pieces, const qdvWorkpiece& workpiece, const qdvMoveSpindle& spindle)
{
    constexpr float kLargestStepAngle = 1;
    pieces.clear();
    if (spindle.mode == qdvMoveMode::Turning && IsHelixThreadCut(trace))
    {
        const auto& thread = static_cast<const qdvThreadToolTrace&>(trace).GetData();
        if (thread.spindleAxis == spindle.stockAxis) // the stock turns anyway
        {
            pieces.emplace_back(thread.machineStart, thread.machineEnd);
            return 0;
        }
    }
    return VisitToolTrace(
        trace,
        [&](const qdvLinearToolTrace& linear)
        {
            pieces.emplace_back(linear.GetStartPosition(), linear.GetEndPosition());
            return 0.f;
        },
        [&](const qdvTwoPointHelixToolTrace& helix)
        {
            const float tolerance = GetChordTolerance(workpiece);
            AppendSteps(VerifierUtil::qdvArcCutStepInterpolator(0, helix.GetStartPosition(), helix.GetEndPosition(),
                            helix.GetCenter(), helix.GetNormal(), tolerance, kLargestStepAngle),
                1, pieces);
            return tolerance;
        },
        [&](const qdvSweepHelixToolTrace& helix)
        {
            const float tolerance = GetChordTolerance(workpiece);
            AppendSteps(VerifierUtil::qdvArcSweepCutStepInterpolator(0, helix.GetStartPosition(), helix.GetSweepAngle(),
                            helix.GetCenter(), helix.GetNormal(), helix.GetHeight(), helix.GetRadiusChange(), tolerance,
                            kLargestStepAngle),
                std::abs(helix.GetSweepAngle()) / 360, pieces);
            return tolerance;
        },
        [&](const qdvOldThreadToolTrace& thread) { return AppendOldThread(thread, pieces); },
        [&](const qdvThreadToolTrace& thread) { return AppendThread(thread, pieces); },
        [](const qdvHelixToolTrace&) -> float
        { misc::ThrowException("Unknown toolTrace in ConvertToGeneralLinearToolTrace!"); });
}

std::optional<cadcam::qdTPoint3d<float>> FindCenterOfLevelArc(const qdvToolTrace& trace, float nailDistance)
{
    constexpr float kLevel = 1e-3f;
    constexpr float kRound = 1e-2f; // by how much of its length it may come nearer: programs are rounded
    const auto* const helix = VisitToolTrace(
        trace, [](const qdvHelixToolTrace& helix) { return &helix; },
        [](const qdvToolTrace&) -> const qdvHelixToolTrace* { return nullptr; });
    if (!helix)
        return {};
    const auto isUpright = [](const qdvPosition& position) { return position.axis.x == 0 && position.axis.y == 0; };
    const qdvRevolvedLinearToolTrace ends(trace);
    const qdvToolTrace::Vector& center = helix->GetCenter();
    const auto getRadius = [&](const qdvToolTrace::Vector& place)
    { return std::hypot(place.x - center.x, place.y - center.y); };
    const float radius = getRadius(ends.GetStartPoint());
    const float change = std::abs(getRadius(ends.GetEndPoint()) - radius);
    const bool isLevelArc = isUpright({{}, cadcam::Normalized(helix->GetNormal())}) &&
                            isUpright(ends.GetStartAxisPosition()) && isUpright(ends.GetEndAxisPosition()) &&
                            std::abs(ends.GetMoveVector().z) <= kLevel * nailDistance &&
                            change <= kRound * radius * std::abs(GetTurn(*helix));
    return isLevelArc ? std::optional(center) : std::nullopt;
}

void DivideLevelArc(const qdvToolTrace& trace, std::vector<qdvGeneralLinearToolTrace>& pieces)
{
    constexpr double kNothing = 1e-4;
    constexpr double kQuarter = std::numbers::pi / 2;
    const auto& helix = static_cast<const qdvHelixToolTrace&>(trace);
    const auto out = helix.GetStartPosition().position - helix.GetCenter();
    const double first = std::atan2(out.y, out.x) / kQuarter;
    const double turn = std::copysign(GetTurn(helix), GetTurn(helix) * helix.GetNormal().z) / kQuarter;
    const double side = turn < 0 ? -1 : 1;
    pieces.clear();
    Frame from = trace.GetStartPosition();
    for (double next = std::floor(side * first + kNothing) + 1; next < side * (first + turn) - kNothing; ++next)
    {
        const Frame to = trace.GetPositionAt(static_cast<float>((side * next - first) / turn));
        pieces.emplace_back(from, to);
        from = to;
    }
    pieces.emplace_back(from, trace.GetEndPosition());
}
} // namespace Verifier::ToolTraceUtil
