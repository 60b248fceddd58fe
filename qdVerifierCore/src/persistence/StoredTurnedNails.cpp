/*
 * Turns the two rows of nails of a turned stock into outlines in the half-plane beside its axis,
 * and these into a revolved region. GetRegion checks the rows while it fills a qdvRotationalField,
 * extends the field outwards and has TraceProfile draw the outlines.
 */
#include "qdVerifierCore/src/persistence/StoredTurnedNails.h"

#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"

#include <cmath>

namespace Verifier
{
namespace
{
std::vector<double> GetLines(const StoredNailRow& row)
{
    const auto& [count, spacing, length, start, aside] = row.axis.scaling;
    // Checked before the loop, which runs as far as the stored count says. A spacing that is not a
    // number fails the comparison too.
    CheckStored(count >= 2 && row.pointers.nails.size() == static_cast<std::size_t>(count) && spacing > 0 &&
                std::isfinite(start) && std::isfinite(spacing * static_cast<float>(count)));
    std::vector<double> lines;
    for (std::int32_t i = 0; i < count; ++i)
        lines.push_back(row.axis.scaling.GetCoordinate(i));
    return lines;
}

/// The normals lie in the half-plane, with their z along the nail and their x across.
std::vector<qdvRotationalField::Intervals> GetNails(const StoredNailRow& row, bool isAxial)
{
    const auto getEnd = [isAxial](const qdvSurfaceElement& point) -> qdvRotationalField::End
    {
        // Both rows end up with the axis first and the radius second: a normal with x 0.6 and z
        // 0.8 stays (0.6, 0.8) on a radial nail and becomes (0.8, 0.6) on an axial one.
        const cadcam::qdTPoint2d<double> normal{point.data.normal.x, point.data.normal.z};
        return {point.height, Normalized(isAxial ? cadcam::qdTPoint2d<double>{normal.y, normal.x} : normal)};
    };
    std::vector<qdvRotationalField::Intervals> nails;
    for (const std::unique_ptr<StoredNail>& stored : row.pointers.nails)
    {
        // A missing nail still takes its place, so nails and lines keep the same indices.
        auto& intervals = nails.emplace_back();
        if (!stored)
            continue;
        const qdvNail nail = stored->GetNail();
        CheckNail(nail);
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            intervals.push_back({getEnd(nail[i]), getEnd(nail[i + 1])});
    }
    return nails;
}
} // namespace

SI::qdvRevolvedRegion StoredTurnedNails::GetRegion() const
{
    qdvRotationalField field{GetLines(radial), GetLines(axial), GetNails(radial, false), GetNails(axial, true)};
    double outermost = field.radii.back();
    for (const auto& nail : field.radialNails)
        if (!nail.empty())
            outermost = std::max(outermost, nail.back().high.place);
    // An empty nail beyond the material lets the outlines close there: a last radius of 10, a
    // highest end of 12 and a spacing of 0.5 put it at 12.5. Radii and axial nails must grow
    // together.
    field.radii.push_back(outermost + axial.axis.scaling.spacing);
    field.axialNails.emplace_back();

    cadcam::qd2dRegion outlines;
    for (const cadcam::qd2dPolyLine<double>& outline : TraceProfile(field, {.cosine = 0.9})) // whatever is set now
        outlines.push_back(outline.GetPoints());
    SI::qdvRevolvedRegion region;
    region.Add(outlines);
    return region;
}
} // namespace Verifier
