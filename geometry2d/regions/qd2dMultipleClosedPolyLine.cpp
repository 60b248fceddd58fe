/*
 * Sorts closed polylines into regions and keeps each region's polylines and inclusion numbers in
 * two vectors with the same indices. `BuildRegions` has `qd2dNesting` find which line lies in
 * which, orients them and collects them by outline; the constructor then checks each group. An odd
 * number marks a hole, and `IsHole` rests on that alone. `BuildRegions` doesn't call
 * `qd2dNesting::Check`, so it takes for granted that the lines are closed and don't cross.
 */
#include "geometry2d/regions/qd2dMultipleClosedPolyLine.h"

#include "foundation/qdException.h"
#include "geometry2d/regions/qd2dNesting.h"

#include <algorithm>
#include <map>
#include <string>

namespace cadcam
{
namespace
{
[[noreturn]] void Throw(const char* operation, const char* text)
{
    misc::ThrowException(
        (std::string("cadcam::qd2dMultipleClosedPolyLine<double>::") + operation + ": " + text).c_str());
}
} // namespace

qd2dMultipleClosedPolyLine::qd2dMultipleClosedPolyLine(const qd2dPolyLine<double>& outline)
    : qd2dMultipleClosedPolyLine(PolyLines{outline}, {0})
{
}

qd2dMultipleClosedPolyLine::qd2dMultipleClosedPolyLine(PolyLines polyLines, std::vector<std::size_t> inclusionNumbers)
    : m_polyLines(std::move(polyLines)), m_inclusionNumbers(std::move(inclusionNumbers))
{
    const char* const operation = "qd2dMultipleClosedPolyLine";
    if (m_polyLines.size() != m_inclusionNumbers.size())
        Throw(operation, "Contour vector and inclusion number vector must have the same size.");
    const auto outlineCount = std::ranges::count(m_inclusionNumbers, 0u);
    if (outlineCount > 1)
        Throw(operation, "Only one outer contour is allowed.");
    // A region without any polylines ends here too, since it has no 0.
    if (outlineCount == 0)
        Throw(operation, "There must be one outer contour.");
}

std::vector<qd2dMultipleClosedPolyLine> qd2dMultipleClosedPolyLine::BuildRegions(
    const PolyLines& polyLines, bool splitOffIslands)
{
    const std::vector<std::size_t> parents = qd2dNesting::ComputeParents(polyLines);
    const std::vector<std::size_t> depths = qd2dNesting::ComputeInclusionNumbers(parents);
    PolyLines oriented = polyLines;
    qd2dNesting::OrientByInclusion(oriented, depths, true);

    struct Group
    {
        PolyLines polyLines;
        std::vector<std::size_t> inclusionNumbers;
    };
    std::map<std::size_t, Group> groups; // by the index of the outline
    for (std::size_t i = 0; i < polyLines.size(); ++i)
    {
        // Modulo 2 makes each island the start of a new region. Four nested lines of depths 0, 1,
        // 2, 3 get the numbers 0, 1, 0, 1 and form two regions; otherwise one region keeps all
        // four.
        const std::size_t number = splitOffIslands ? depths[i] % 2 : depths[i];
        std::size_t outline = i;
        // Climbs as many parents as the number says and so ends at the line with number 0. Each
        // group thus gets exactly one 0, as the constructor demands.
        for (std::size_t level = number; level > 0; --level)
            outline = parents[outline];
        // The lines keep their input order, so the outline needn't come first in its region.
        groups[outline].polyLines.push_back(std::move(oriented[i]));
        groups[outline].inclusionNumbers.push_back(number);
    }

    std::vector<qd2dMultipleClosedPolyLine> regions;
    for (auto& [outline, group] : groups)
        regions.emplace_back(std::move(group.polyLines), std::move(group.inclusionNumbers));
    return regions;
}

qd2dMultipleClosedPolyLine::PolyLines qd2dMultipleClosedPolyLine::CollectPolylines(
    const std::vector<qd2dMultipleClosedPolyLine>& regions)
{
    PolyLines all;
    for (const auto& region : regions)
        all.insert(all.end(), region.m_polyLines.begin(), region.m_polyLines.end());
    return all;
}

const qd2dPolyLine<double>& qd2dMultipleClosedPolyLine::GetContour(std::size_t index) const
{
    CheckIndex(index, "GetContour");
    return m_polyLines[index];
}

bool qd2dMultipleClosedPolyLine::IsHole(std::size_t index) const
{
    CheckIndex(index, "IsHole");
    return m_inclusionNumbers[index] % 2 == 1;
}

void qd2dMultipleClosedPolyLine::CheckIndex(std::size_t index, const char* operation) const
{
    if (index >= GetCount())
        Throw(operation, "Contour index is out of range.");
}
} // namespace cadcam
