#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"

#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvListSurface.h"

#include <algorithm>
#include <utility>

namespace Verifier
{
namespace
{
constexpr float kSameNormal = 0.999f; ///< the cosine of the angle up to which normals count as the same

geom::TAlignedBox3<float> GetClipBox(const qdvListSurface& board, const cadcam::qd3dBoundingBox<float>& box)
{
    auto clipBox = util::ToNewZ(board.GetDirection(), geom::TAlignedBox3<float>{box.GetMinimum(), box.GetMaximum()});
    clipBox.min.z -= board.GetBase();
    clipBox.max.z -= board.GetBase();
    return clipBox;
}

bool MeetsMaterial(const qdvNail& nail, const SI::qdvSolidSweep::Hit& hit)
{
    for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
        if (nail[i + 1].height > hit.low)
            return nail[i].height < hit.high;
    return false;
}
} // namespace

qdvSolidIntersectorTwoSides::qdvSolidIntersectorTwoSides(
    qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid)
    : qdvSolidIntersectorBase(options, std::move(solid), board.GetFirstAxis(), board.GetSecondAxis(), Sides::Both),
      m_board(board),
      m_clipBox(GetClipBox(board, options.m_clipBox)),
      m_parameters{0, 0, kSameNormal, {{}, board.GetNailDirection()}, {}}
{
}

void qdvSolidIntersectorTwoSides::BeginPass(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    m_parameters.tolerance = m_parameters.keepDistance = m_board.GetNailTolerance();
    m_parameters.caller = context.caller;
    m_parameters.renderProxy = context.renderProxy;
    m_stampedData = {};
    stamp.ApplyTo(m_stampedData);
    m_cuts = context.cuts;
    m_adds = context.adds;
}

bool qdvSolidIntersectorTwoSides::CutRow(
    std::int32_t row, double y, Hits hits, const SI::qdvSolidSweep& sweep, const SI::qdvSolidSweep* next)
{
    const bool isAdded = m_adds && !m_cuts;
    bool changed = false;
    for (SI::qdvSolidSweep::Hit& hit : hits)
    {
        const qdvNail& nail = m_board.GetNail(hit.column, row);
        if (!isAdded && (nail.empty() || nail.back().height <= hit.spared || !MeetsMaterial(nail, hit)))
            continue;
        if (sweep.Measure(hit, GetColumn(hit.column), y, next) && (isAdded || MeetsMaterial(nail, hit)))
            changed |= CutNail(nail, row, y, hit, sweep);
    }
    return changed;
}

/// Cutting removes material and adding fills it in; both or neither only report what would be removed.
bool qdvSolidIntersectorTwoSides::CutNail(
    const qdvNail& nail, std::int32_t row, double y, const SI::qdvSolidSweep::Hit& hit, const SI::qdvSolidSweep& sweep)
{
    qdvVertexData lowData = m_stampedData;
    qdvVertexData highData = m_stampedData;
    highData.normal = {0, 0, -1};
    // Where the solid ends in the air, nobody will see its surface.
    if (m_adds || nail.front().height < hit.low)
        lowData.normal = GetSurfaceNormal(sweep, hit, y, false);
    if (m_adds || nail.back().height > hit.high)
        highData.normal = GetSurfaceNormal(sweep, hit, y, true);

    if (m_cuts && !m_adds)
        return m_board.Subtract(hit.column, row, hit.low, hit.high, lowData, highData, m_parameters);
    if (m_adds && !m_cuts)
        return Add(hit.column, row, hit.low, hit.high, lowData, highData);
    return m_board.ReportSubtract(hit.column, row, hit.low, hit.high, lowData, highData, m_parameters);
}

/// The outermost nails bound the stock, so nothing may grow on them.
bool qdvSolidIntersectorTwoSides::Add(
    std::int32_t column, std::int32_t row, float low, float high, qdvVertexData& lowData, qdvVertexData& highData)
{
    const auto isInside = [](std::int32_t index, const Scaling& axis, float from, float to)
    {
        const float place = axis.GetCoordinate(index);
        return index > 0 && index < axis.count - 1 && place >= from && place <= to;
    };
    if (!isInside(column, m_board.GetFirstAxis(), m_clipBox.min.x, m_clipBox.max.x) ||
        !isInside(row, m_board.GetSecondAxis(), m_clipBox.min.y, m_clipBox.max.y))
        return false;
    const float bottom = std::max(low, m_clipBox.min.z);
    const float top = std::min(high, m_clipBox.max.z);
    if (bottom >= top)
        return false;
    lowData.normal = bottom > low ? cadcam::qdTPoint3d<float>{0, 0, -1} : -lowData.normal;
    highData.normal = top < high ? cadcam::qdTPoint3d<float>{0, 0, 1} : -highData.normal;
    return m_board.Add(column, row, bottom, top, lowData, highData, m_parameters);
}
} // namespace Verifier
