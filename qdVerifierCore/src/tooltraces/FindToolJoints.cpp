/*
 * Finds where a tool's elements meet, and at which height and radius. Elements with a usable box
 * become parts sorted by their bottoms, which are linked into chains from the tip upwards; each
 * link then fills the upper side of one element's record and the lower side of the other's. The
 * linking relies on the sorting, and the records on each part having at most one part below it.
 */
#include "qdVerifierCore/src/tooltraces/FindToolJoints.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
constexpr std::size_t kNone = -1;

/// An element that has a height, above the tool's tip.
struct Part
{
    // Place of the element in the tool. Parts are sorted and some elements are left out, so the
    // results are stored by this index.
    std::size_t index;
    const qdvToolElement* element;
    double offset;
    double bottom;
    double top;
    std::size_t chainLength = 0; ///< with the parts above
    std::size_t above = kNone;   ///< the next one up
    bool isTaken = false;        ///< by a chain
};

std::vector<Part> CollectParts(const qdvTool& tool)
{
    constexpr double kFlat = 1e-6;
    constexpr double kEndless = 1e30;
    std::vector<Part> parts;
    for (std::size_t i = 0; i < tool.GetElements().size(); ++i)
    {
        const qdvToolElement& element = tool.GetElements()[i];
        const auto& box = element.GetBox();
        if (!box.IsInitialized())
            continue;
        const auto size = box.GetSize();
        const auto [smallest, largest] = std::minmax({size.x, size.y, size.z});
        const double offset = element.GetSolidTransform().position.z;
        // Elements without a thickness or without an end have no heights that could be matched
        // with others.
        if (smallest > kFlat && largest < kEndless)
            parts.push_back({i, &element, offset, box.GetMinimum().z + offset, box.GetMaximum().z + offset});
    }
    std::ranges::stable_sort(parts, {}, &Part::bottom);
    return parts;
}

/// The largest radius of a profile about a height; 0 when it isn't there.
double GetRadius(const cadcam::qd2dContour<double>& profile, double height, double tolerance)
{
    const auto outline = cadcam::qd2dGeometryPolygonizer<double>::Polygonize(profile, tolerance);
    double radius = 0;
    for (auto place = outline.BeginLines(); place != outline.EndLines(); ++place)
    {
        const cadcam::qd2dLine<double> line = *place;
        auto low = line.GetStartPoint();
        auto high = line.GetEndPoint();
        // Ordered by height, then by radius, so for a level line `high` has the larger radius,
        // which is the one `getX` returns.
        if (std::tie(low.y, low.x) > std::tie(high.y, high.x))
            std::swap(low, high);
        // Looks at a band around the height, and as lines are straight, the ends of the overlap
        // suffice. For a line from radius 3 at height 0 to radius 5 at height 20, height 10 with
        // tolerance 0.01 gives 4.001.
        const double from = std::max(low.y, height - tolerance);
        const double to = std::min(high.y, height + tolerance);
        const auto getX = [&](double y)
        { return high.y > low.y ? std::lerp(low.x, high.x, (y - low.y) / (high.y - low.y)) : high.x; };
        if (from <= to)
            radius = std::max({radius, getX(from), getX(to)});
    }
    return radius;
}

const cadcam::qdRevolvedSolidDefinition<double>* FindRevolved(const Part& part)
{
    return dynamic_cast<const cadcam::qdRevolvedSolidDefinition<double>*>(&part.element->GetSolid());
}

double GetRadiusAtJoint(const Part& part, double upperBottom, double lowerTop, double tolerance)
{
    // Profiles are in the element's own coordinates, so its offset is taken off the heights again.
    if (const auto* const revolved = FindRevolved(part))
        return std::max(GetRadius(revolved->GetProfile(), lowerTop - part.offset, tolerance),
            GetRadius(revolved->GetProfile(), upperBottom - part.offset, tolerance));
    const auto& low = part.element->GetBox().GetMinimum();
    const auto& high = part.element->GetBox().GetMaximum();
    // Without a profile, the farthest corner of the box from the axis counts: x from -3 to 2 and y
    // from -4 to 4 give 5.
    return std::hypot(std::max(std::abs(low.x), std::abs(high.x)), std::max(std::abs(low.y), std::abs(high.y)));
}

/// Finds the longest chain upwards from each part that no chain before has taken.
void LinkParts(std::vector<Part>& parts, double tolerance)
{
    // Overlapping parts also stand on each other, but a part that ends within the lower one, or
    // hardly above it, doesn't.
    const auto standsOn = [tolerance](const Part& upper, const Part& lower)
    { return upper.bottom <= lower.top + 2 * tolerance && upper.top > lower.top + tolerance; };
    for (std::size_t start = 0; start < parts.size(); ++start)
    {
        if (parts[start].isTaken)
            continue;
        // Goes from the top down, so the chain lengths of all candidates above are known already.
        // They are computed anew for each start, since parts taken meanwhile are no longer
        // available; taken parts keep their links.
        for (std::size_t i = parts.size(); i-- > start;)
        {
            Part& part = parts[i];
            if (part.isTaken)
                continue;
            part.chainLength = 1;
            part.above = kNone;
            // Among equally long chains the first one wins: after a candidate of length 2 the part
            // has length 3, and another of length 2 no longer passes.
            for (std::size_t j = i + 1; j < parts.size(); ++j)
                if (!parts[j].isTaken && standsOn(parts[j], part) && parts[j].chainLength >= part.chainLength)
                {
                    part.chainLength = parts[j].chainLength + 1;
                    part.above = j;
                }
        }
        for (std::size_t i = start; i != kNone; i = parts[i].above)
            parts[i].isTaken = true;
    }
}
} // namespace

std::vector<qdvToolElementJoints> FindToolJoints(const qdvTool& tool)
{
    std::vector<qdvToolElementJoints> joints(tool.GetElements().size());
    std::vector<Part> parts = CollectParts(tool);
    if (parts.empty())
        return joints;

    constexpr double kSameHeight = 1e-5; // as a share of the tool's length
    // The sorting puts the lowest bottom first. For a tool 100 long the tolerance is 0.001.
    const double tolerance = kSameHeight * (std::ranges::max(parts, {}, &Part::top).top - parts.front().bottom);
    LinkParts(parts, tolerance);
    for (const Part& lower : parts)
    {
        if (lower.above == kNone)
            continue;
        const Part& upper = parts[lower.above];
        const double lowerRadius = GetRadiusAtJoint(lower, upper.bottom, lower.top, tolerance);
        const double upperRadius = GetRadiusAtJoint(upper, upper.bottom, lower.top, tolerance);
        // If the lower part ends at 50 with radius 5 and the upper one begins at 49 with radius 8,
        // the joint is at height 49 with radius 5.
        const auto height = static_cast<float>(upperRadius > lowerRadius ? upper.bottom : lower.top);
        const auto radius = static_cast<float>(std::min(lowerRadius, upperRadius));
        joints[upper.index].m_lowerHeight = height;
        joints[upper.index].m_lowerRadius = radius;
        // What lies under other parts is still there, and flutes that aren't round may be narrower in some directions.
        if (lower.element->GetType() == qdvToolElementType::Flute && FindRevolved(lower))
            joints[upper.index].m_ledge = static_cast<float>(std::max(lowerRadius - upperRadius, 0.0));
        joints[lower.index].m_upperHeight = height;
        joints[lower.index].m_upperRadius = radius;
    }
    return joints;
}
} // namespace Verifier
