/*
 * Works out how far a tool part shrinks before it is checked for collisions. A feed move takes the
 * part's own tolerance. A rapid move takes the general rapid one, or the larger of both if a
 * revolved tool goes along its axis in a single segment. The result is raised to at least the
 * deviation of the segments and then negated. Looking up a part without an entry throws.
 */
#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "tools/qdToolKindQuery.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace Verifier::qdvCollisionHandling
{
namespace
{
float GetForPart(const PerToolPart<float>& values, qdvToolElementType part, const char* asked)
{
    if (ToIndex(part) >= values.size())
        misc::ThrowException((std::string("Unknown tool element in qdvCollisionHandling::") + asked + ".").c_str());
    return values[ToIndex(part)];
}

/// In rapid moves along its own axis a revolved tool may touch as much as in a feed move.
float GetRapidTolerance(qdvToolElementType part, const cadcam::qdTool& tool,
    const qdvMoveIntersection::LinearizedToolTrace& segments, const Tolerances& tolerances)
{
    if (!cadcam::IsRevolvedTool(&tool))
        return tolerances.m_rapid;
    // The front segment is read below, so an empty trace must not get past here.
    misc::Require(!segments.segments.empty(), "Expected linearized trace in ComputeToolElementOffsetForCollision!");
    // A trace of several segments counts as not axial, without a look at their directions.
    if (segments.segments.size() > 1 || !IsAxialMove(qdvRevolvedLinearToolTrace(segments.segments.front())))
        return tolerances.m_rapid;

    const float tolerance = std::max(tolerances.m_rapid, GetToolElementCollisionTolerance(part, tolerances));
    // Flute and shaft get at least the epsilon: with both tolerances 0 and an epsilon of 0.05 they
    // may touch by 0.05, other parts by 0.
    const bool isInTheHole = part == qdvToolElementType::Flute || part == qdvToolElementType::Shaft;
    return isInTheHole ? std::max(tolerance, tolerances.m_epsilon) : tolerance;
}
} // namespace

float GetToolElementCollisionTolerance(qdvToolElementType part, const Tolerances& tolerances)
{
    return GetForPart(tolerances.m_parts, part, "GetToolElementCollisionTolerance");
}

float SafetyDistances::GetForToolElement(qdvToolElementType type) const
{
    return GetForPart(m_parts, type, "GetToolElementSafetyDistance");
}

float ComputeToolElementOffsetForCollision(qdvToolElementType part, const cadcam::qdTool& tool, bool isRapid,
    const qdvMoveIntersection::LinearizedToolTrace& segments, const Tolerances& tolerances)
{
    const float ofPart = GetToolElementCollisionTolerance(part, tolerances);
    const float tolerance = isRapid ? GetRapidTolerance(part, tool, segments, tolerances) : ofPart;
    // With a tolerance of 0.02, an epsilon of 0.1 and a deviation of 0.05, the offset is
    // -max(0.02, 0.01, 0.05) = -0.05.
    const float roundingOfWays = 0.1f * tolerances.m_epsilon;
    return -std::max({tolerance, roundingOfWays, segments.deviation});
}

bool IsAxialMove(const qdvRevolvedLinearToolTrace& trace)
{
    const auto turn = trace.GetEndAxis() - trace.GetStartAxis();
    // Compares a squared length, so the axes may differ by 1e-5.
    if (Dot(turn, turn) > 1e-10f)
        return false;
    const auto way = trace.GetMoveVector();
    const float length = Length(way);
    // For an axis of length 1 this allows about 1.1 degrees between way and axis, in either
    // direction. Standing still needs its own test, since 0 > 0 would fail.
    return length == 0 || std::abs(Dot(way, trace.GetStartAxis())) > 0.9998f * length;
}
} // namespace Verifier::qdvCollisionHandling
