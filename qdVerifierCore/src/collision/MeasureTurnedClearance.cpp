#include "qdVerifierCore/src/collision/MeasureTurnedClearance.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/simulation/qdvNailCallback.h"
#include "qdVerifierCore/src/turning/SweepBody.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
namespace
{
/// Keeps the first piece of material that a check meets.
class FirstHit : public qdvNailCallbackDoNothing
{
public:
    explicit FirstHit(const qdvListSurface& board) : m_board(board) {}

    bool NeedsNails() const override { return true; }
    void NailChanged(std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange& change,
        const qdvNailChange&) override
    {
        if (m_clearance)
            return;
        const util::Vector place{m_board.GetFirstAxis().GetCoordinate(static_cast<std::int32_t>(i)),
            m_board.GetSecondAxis().GetCoordinate(static_cast<std::int32_t>(j)), change.low + heightOffset};
        m_clearance = {Clearance::kOverlap, util::FromNewZ(m_board.GetDirection(), place), change.lowData->chunkId};
    }

    const std::optional<Clearance>& GetClearance() const { return m_clearance; }

private:
    const qdvListSurface& m_board;
    std::optional<Clearance> m_clearance;
};

std::optional<Clearance> FindHit(
    const SI::qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvExtFieldWorkpiece& workpiece)
{
    for (qdvListSurface& board : workpiece.GetSurfaces())
    {
        FirstHit hit(board);
        const IntersectorCallContext check{.options = {},
            .reportsNails = true,
            .caller = {{&hit}, board.GetNailDirection()},
            .renderProxy = {},
            .cuts = false};
        if (SI::CutRevolvedRegion(region, axis, board, {}, check) && hit.GetClearance())
            return hit.GetClearance();
    }
    return std::nullopt;
}
} // namespace

std::optional<Clearance> MeasureTurnedClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::qdTMesh<float>& mesh,
    const MATH::Frame<float>& placement, std::span<const float> distances)
{
    const VerifierUtil::TurningRotaryAxis spindle = workpiece.GetSpindleState().GetTurningAxis();
    const qdvSpindleAxis axis(spindle);
    workpiece.PrepareForDivisionCount(1);
    const qdvTurnedSpace material = FindMaterialAround(axis, workpiece, {});
    float last = Clearance::kOverlap;
    for (const float distance : distances)
    {
        cadcam::qd2dRegion swept;
        SweepBody(mesh, axis, placement, placement, {material, distance, 0.01 * workpiece.GetPrecision()}, swept);
        SI::qdvRevolvedRegion region;
        region.Add(swept);
        if (std::optional<Clearance> hit = FindHit(region, spindle, workpiece))
        {
            hit->distance = last;
            return hit;
        }
        last = distance;
    }
    return std::nullopt;
}
} // namespace Verifier
