#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "tools/qdToolKindQuery.h"

#include <algorithm>
#include <cmath>

namespace Verifier::qdvCollisionHandling
{
namespace
{
/// In rapid moves along its own axis a revolved tool may touch as much as in a feed move.
float GetRapidTolerance(qdvToolElementType part, const cadcam::qdTool& tool,
    const qdvMoveIntersection::LinearizedToolTrace& segments, const Tolerances& tolerances)
{
    if (!cadcam::IsRevolvedTool(&tool))
        return tolerances.m_rapid;
    if (segments.segments.empty())
        misc::ThrowException("Expected linearized trace in ComputeToolElementOffsetForCollision!");
    if (segments.segments.size() > 1 || !IsAxialMove(qdvRevolvedLinearToolTrace(segments.segments.front())))
        return tolerances.m_rapid;

    const float tolerance = std::max(tolerances.m_rapid, GetToolElementCollisionTolerance(part, tolerances));
    const bool isInTheHole = part == qdvToolElementType::Flute || part == qdvToolElementType::Shaft;
    return isInTheHole ? std::max(tolerance, tolerances.m_epsilon) : tolerance;
}
} // namespace

float GetToolElementCollisionTolerance(qdvToolElementType part, const Tolerances& tolerances)
{
    switch (part)
    {
    case qdvToolElementType::Flute:
        return tolerances.m_flute;
    case qdvToolElementType::Shaft:
        return tolerances.m_shaft;
    case qdvToolElementType::Arbor:
        return tolerances.m_arbor;
    case qdvToolElementType::Holder:
        return tolerances.m_holder;
    }
    misc::ThrowException("Unknown tool element in qdvCollisionHandling::GetToolElementCollisionTolerance.");
}

float SafetyDistances::GetForToolElement(qdvToolElementType type) const
{
    switch (type)
    {
    case qdvToolElementType::Flute:
        return m_flute;
    case qdvToolElementType::Shaft:
        return m_shaft;
    case qdvToolElementType::Arbor:
        return m_arbor;
    case qdvToolElementType::Holder:
        return m_holder;
    }
    misc::ThrowException("Unknown tool element in qdvCollisionHandling::GetToolElementSafetyDistance.");
}

float ComputeToolElementOffsetForCollision(qdvToolElementType part, const cadcam::qdTool& tool, bool isRapid,
    const qdvMoveIntersection::LinearizedToolTrace& segments, const Tolerances& tolerances)
{
    const float ofPart = GetToolElementCollisionTolerance(part, tolerances);
    const float tolerance = isRapid ? GetRapidTolerance(part, tool, segments, tolerances) : ofPart;
    const float roundingOfWays = 0.1f * tolerances.m_epsilon;
    return -std::max({tolerance, roundingOfWays, 1.001f * segments.deviation});
}

bool IsAxialMove(const qdvRevolvedLinearToolTrace& trace)
{
    const auto turn = trace.GetEndAxis() - trace.GetStartAxis();
    if (Dot(turn, turn) > 1e-10f)
        return false;
    const auto way = trace.GetMoveVector();
    const float length = Length(way);
    return length == 0 || std::abs(Dot(way, trace.GetStartAxis())) > 0.9998f * length;
}
} // namespace Verifier::qdvCollisionHandling
