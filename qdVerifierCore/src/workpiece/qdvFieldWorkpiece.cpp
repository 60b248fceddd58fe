/*
 * Sets up a stock that is a single height field: one height for each nail of an X-Y grid.
 * InitializeSaveWorld chooses the two axes and passes them to InitializeWorldFromScaling, which
 * lays the grid before any geometry can fill it. FindUncut builds a second stock on the same grid
 * to learn what the nails were like before cuts. Fills and restore points that this model doesn't
 * support throw.
 */
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/workpiece/ExtFieldAxes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
qdvFieldWorkpiece::qdvFieldWorkpiece() : qdvWorkpiece("qdvFieldWorkpiece", false)
{
    m_boards = {&m_field};
}

void qdvFieldWorkpiece::InitializeSaveWorld(const Box& world, float precision, bool, const Box& stock)
{
    const Point size = world.GetSize();
    // Only the size across the nails matters.
    misc::Require(size.z > 0 && !IsTooThin({size.x, size.y, size.x}), "Too thin stock!");
    // An infinite height passes the check for more than 0 above and is stopped here; NaN already
    // fails there.
    misc::Require(std::isfinite(size.z), "Too high stock!");

    const auto makeAxis = [&](int i)
    {
        const std::int32_t count = NailCount(size[i], precision);
        // Without an axis from FindAxisWithRoom, the nails span the world from border to border.
        // There is one cell fewer than there are nails: 101 nails over a size of 50 stand 50 / 100
        // = 0.5 apart.
        return FindAxisWithRoom({stock.min[i], stock.max[i]}, {world.min[i], world.max[i]}, precision)
            .value_or(Scaling{count, size[i] / static_cast<float>(count - 1), size[i], world.min[i]});
    };
    InitializeWorldFromScaling(makeAxis(0), makeAxis(1), world, world, precision);
}

void qdvFieldWorkpiece::InitializeWorldFromScaling(
    const Scaling& first, const Scaling& second, const Box& world, const Box& workspace, float precision)
{
    const auto axes = StandAside({first, second});
    const auto& [x, y, z] = axes;
    ForgetGrid();
    // The bottom of the world becomes the field's base, so a height of 0 means world.min.z.
    m_field.Initialize(x, y, world.min.z, world.max.z - world.min.z);
    InitializeBase(axes, world, workspace, precision);
    LogLine() << "Subvolumelenght: "
              << static_cast<std::int32_t>(std::sqrt(static_cast<double>(std::max(x.count, y.count))));
    LogLine() << "3x Workpiece Precision: " << precision << " Array Size is (" << x.count << "/" << y.count << ")";
}

void qdvFieldWorkpiece::SetInitialGeometryPointer(GeometryPointer geometry)
{
    // The field takes its copy of the pointer first, because the next line moves from the
    // parameter.
    m_field.SetInitialGeometry(geometry);
    qdvWorkpiece::SetInitialGeometryPointer(std::move(geometry));
    if (HasInitialGeometry())
        m_field.Raise(std::min(GetInitialGeometry().GetBoundingBox().GetMaximum().z - m_field.GetBase(), GetSize().z));
}

void qdvFieldWorkpiece::NoteUncut()
{
    if (!HadFlatTop() || m_field.KnowsUncut()) // else nobody asks, unless a mesh is added or subtracted
        m_field.NoteUncut();
}

void qdvFieldWorkpiece::FindUncut(const std::function<void(qdvWorkpiece& uncut)>& combine)
{
    if (m_field.KnowsUncut() || !HasInitialGeometry())
        return;
    qdvFieldWorkpiece uncut;
    // The second stock has the same axes, box and precision, so its nails match those of this one
    // index by index. It is filled with the initial geometry, changed by the caller's function and
    // then compared through its field. It is destroyed on return, so nothing may hold on to it.
    uncut.SetFilling(GetFilling());
    uncut.InitializeWorldFromScaling(
        m_field.GetAxisX(), m_field.GetAxisY(), GetStockBox(), GetWorkspace(), GetRequestedPrecision());
    uncut.FillWith(GetInitialGeometryPointer(), GetEpsilon());
    combine(uncut);
    m_field.NoteUncut(&uncut.m_field);
}

void qdvFieldWorkpiece::FillRevolved(const VerifierUtil::qdvInitStockRevolved&)
{
    misc::ThrowException("Add revolved mesh in qdvFieldWorkpiece not implemented!");
}

void qdvFieldWorkpiece::FillOffsetMesh(const cadcam::qdTFractedMesh<float>&)
{
    misc::ThrowException("Add offsetted mesh in qdvFieldWorkpiece not implemented!");
}

std::uint64_t qdvFieldWorkpiece::GetMemoryEstimate(float precision, const Box& box) const
{
    const Point size = box.GetSize();
    // The height of the box has no part in this, since a nail takes the same memory however tall
    // it is.
    return ToByteCount(EstimateNailCount(size.x, precision) * EstimateNailCount(size.y, precision) *
                       qdvHeightField2d::GetBytesPerNail());
}

void qdvFieldWorkpiece::CreateRestorePoint(std::int64_t)
{
    misc::ThrowException("Verifier::qdvFieldWorkpiece::CreateRestorePoint: Restore is not supported for field-model.");
}
} // namespace Verifier
