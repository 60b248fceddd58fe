/*
 * Translates between coordinates and the rows and columns of the nail grid, and finds neighbouring
 * lines that one computation can serve. A cutting pass asks for the alike lines of its steps and
 * for a scan limited to the material. ForBlocks then turns the Y range of the steps into rows with
 * the search at the end.
 */
#include "qdVerifierCore/SolidIntersection/src/ScannedNails.h"

#include <algorithm>

namespace Verifier::SI
{
namespace
{
Range<double> GetRange(const ScannedNails::Axis& axis)
{
    return {axis.GetCoordinate(0), axis.GetCoordinate(axis.count - 1)};
}

/// Narrows a range of lines that lose the same by half a nail distance at each end, so that rounding never adds a line
/// that loses something else.
Range<double> LeaveBorder(const Range<double>& places, double spacing)
{
    return {places.first + spacing / 2, places.last - spacing / 2};
}
} // namespace

ScannedNails::ScannedNails(const Axis& firstAxis, const Axis& secondAxis, const Range<float>& heights, Sides sides,
    const qdvFieldInterleaving& slice)
    : m_rowAxis(secondAxis),
      m_columns(firstAxis),
      m_spacing(std::min(firstAxis.spacing, secondAxis.spacing)),
      m_space{GetRange(firstAxis), GetRange(secondAxis), Range<double>{heights.first, heights.last}},
      m_sides(sides),
      m_slice(slice)
{
}

ScannedNails::Alike ScannedNails::FindAlike(std::span<const qdvSolidSweep> steps, const qdvSolidSweep* next) const
{
    if (IsHeightField())
        return {};
    constexpr Range<double> kAll{-qdvNailInterval::kFar, qdvNailInterval::kFar};
    Range<double> rows = kAll;
    Range<double> places = kAll;
    const auto keep = [&](const qdvSolidSweep& step)
    {
        Keep(rows, step->GetAlike(1));
        Keep(places, step->GetAlike(0));
    };
    std::ranges::for_each(steps, keep);
    // The next step also decides what is left to cut, so lines that it treats differently can't
    // share a result.
    if (next)
        keep(*next);
    rows = LeaveBorder(rows, m_rowAxis.spacing);
    const auto columns = m_columns.Find(LeaveBorder(places, m_spacing));
    Alike alike{FindLines(m_rowAxis, {static_cast<float>(rows.first), static_cast<float>(rows.last)})};
    // One column alone is no group: the range then stays at -1, which StepChain::ScanRow takes as
    // none.
    if (columns.first < columns.last)
        alike.columns = columns;
    return alike;
}

qdvSolidSweep::Scan ScannedNails::MakeScan(const geom::TAlignedBox3<float>& material) const
{
    const double aside = m_spacing / 2; // nails stand beside their grid lines
    qdvSolidSweep::Scan scan;
    scan.columns = {material.min.x - aside, material.max.x + aside};
    scan.heights = {material.min.z, material.max.z};
    scan.ceiling = m_space[2].last;
    return scan;
}

Range<std::int32_t> ScannedNails::FindRows(const Range<double>& places, const geom::TAlignedBox3<float>& material) const
{
    const float aside = m_rowAxis.spacing / 2;
    // With rows 0.5 apart, places 1 to 3 and material from Y 2 to 10 give 1.75 to 3.25.
    return FindLines(m_rowAxis, {std::max(static_cast<float>(places.first), material.min.y) - aside,
                                    std::min(static_cast<float>(places.last), material.max.y) + aside});
}
} // namespace Verifier::SI
