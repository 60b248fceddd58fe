#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/CylinderRasterizer.h"
#include "qdVerifierCore/src/workpiece/MeshNails.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/qdvInitStockCube.h"
#include "qdVerifierUtil/src/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/qdvInitStockMesh.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
/// Fills the field with a stock definition.
class qdvFieldWorkpiece::GeoDispatcher : public VerifierUtil::qdvInitStockGeometryVisitor
{
public:
    explicit GeoDispatcher(qdvFieldWorkpiece& workpiece) : m_workpiece(workpiece) {}

    void Visit(const VerifierUtil::qdvInitStockRevolved&) override
    {
        misc::ThrowException("Add revolved mesh in qdvFieldWorkpiece not implemented!");
    }
    void Visit(const VerifierUtil::qdvInitStockOffsettedMesh&) override
    {
        misc::ThrowException("Add offsetted mesh in qdvFieldWorkpiece not implemented!");
    }
    void Visit(const VerifierUtil::qdvInitStockMesh& stock) override
    {
        if (IsBoxStock(stock))
            m_workpiece.FillBox(stock.GetBoundingBox());
        else
            m_workpiece.FillMeshes(stock);
    }
    void Visit(const VerifierUtil::qdvInitStockCylinder& cylinder) override { m_workpiece.FillCylinder(cylinder); }
    void Visit(const VerifierUtil::qdvInitStockCube& cube) override
    {
        if (!m_workpiece.HasInitialGeometry() ||
            m_workpiece.GetInitialGeometry().GetBoundingBox() != cube.GetBoundingBox())
            misc::ThrowException("Add cube for a cube smaller than world not implemented for qdvFieldWorkpiece!");
        m_workpiece.FillBox(cube.GetBoundingBox());
    }
    void Visit(const VerifierUtil::qdvInitStockGeometry&) override {}

private:
    qdvFieldWorkpiece& m_workpiece;
};

qdvFieldWorkpiece::qdvFieldWorkpiece() : qdvWorkpiece(VerifierUtil::QDV_FM_FIELD)
{
    m_boards = {&m_board};
}

qdvFieldWorkpiece::~qdvFieldWorkpiece() = default;

void qdvFieldWorkpiece::Accept(qdvWorkpieceVisitor& visitor)
{
    visitor.Visit(*this);
}

void qdvFieldWorkpiece::Accept(qdvWorkpieceConstVisitor& visitor) const
{
    visitor.Visit(*this);
}

void qdvFieldWorkpiece::InitializeSaveWorld(const Box& world, float precision, bool)
{
    const Point size = world.GetMaximum() - world.GetMinimum();
    if (!(size.x > 0 && size.y > 0 && size.z > 0))
        misc::ThrowException("Too thin stock!");
    if (!std::isfinite(size.z))
        misc::ThrowException("Too high stock!");

    const auto makeAxis = [precision](float length, float start)
    {
        const std::int32_t count = NailCount(length, precision);
        return Scaling{count, length / static_cast<float>(count - 1), length, start};
    };
    InitializeWorldFromScaling(
        makeAxis(size.x, world.GetMinimum().x), makeAxis(size.y, world.GetMinimum().y), world, world, precision);
}

void qdvFieldWorkpiece::InitializeWorldFromScaling(
    const Scaling& x, const Scaling& y, const Box& world, const Box& workspace, float precision)
{
    ForgetGrid();
    m_board.Initialize(x, y, world.GetMinimum().z, world.GetMaximum().z - world.GetMinimum().z);
    InitializeBase({x, y, Scaling()}, world, workspace, precision);

    // About as many sub-volumes along a side as each has nails, so that a small cut has little drawn anew.
    const auto subVolumeSize = static_cast<std::int32_t>(std::sqrt(static_cast<double>(std::max(x.count, y.count))));
    LogLine() << "Subvolumelenght: " << subVolumeSize;
    DivideIntoSubVolumes(subVolumeSize, 0, (x.count - 2) / subVolumeSize + 1, (y.count - 2) / subVolumeSize + 1);
    LogLine() << "3x Workpiece Precision: " << precision << " Array Size is (" << x.count << "/" << y.count << ")";
}

void qdvFieldWorkpiece::Fill(const VerifierUtil::qdvInitStockGeometry& geometry)
{
    GeoDispatcher dispatcher(*this);
    geometry.Accept(dispatcher);
}

void qdvFieldWorkpiece::FillToFullHeight()
{
    GetHeightField().SetAllHeights(GetSize().z);
    for (qdvSubVolume& subVolume : m_subVolumes)
        subVolume.isRefilled = true;
}

/// Additive moves and other workspaces may have made the grid wider than the box.
void qdvFieldWorkpiece::FillBox(const Box& box)
{
    qdvHeightField2d& field = GetHeightField();
    const AlignedBox space = box;
    if (space.Contains(GetStockBox().GetMinimum()) && space.Contains(GetStockBox().GetMaximum()))
    {
        FillToFullHeight();
        return;
    }
    const float height = std::min(box.GetMaximum().z - field.GetBase(), GetSize().z);
    field.SetAllHeights(qdvHeightField2d::kNoMaterial);
    const auto columns = SI::FindLines(field.GetAxisX(), {space.min.x, space.max.x});
    const auto rows = SI::FindLines(field.GetAxisY(), {space.min.y, space.max.y});
    for (std::int32_t j = rows.first; j <= rows.last; ++j)
        for (std::int32_t i = columns.first; i <= columns.last; ++i)
            field.GetHeights()[field.GetIndex(i, j)] = height;
}

void qdvFieldWorkpiece::FillCylinder(const VerifierUtil::qdvInitStockCylinder& cylinder)
{
    qdvHeightField2d& field = GetHeightField();
    const CylinderRasterizer rasterizer(
        cylinder.GetAxis(), cylinder.GetBasePoint(), cylinder.GetRadius(), cylinder.GetHeight());
    qdvVertexData surface;
    surface.flags = qdvVertexData::FlagInitial;
    const auto upwards = surface.normal;
    for (std::int32_t j = 0; j < GetNailCountY(); ++j)
        for (std::int32_t i = 0; i < GetNailCountX(); ++i)
        {
            const auto hit =
                rasterizer.IntersectNail(field.GetAxisX().GetCoordinate(i), field.GetAxisY().GetCoordinate(j));
            const float top = hit ? hit->exit - field.GetBase() : 0;
            const bool isCutOff = top > GetSize().z; // by the workspace
            surface.normal = hit && !isCutOff ? hit->exitNormal : upwards;
            field.SetNail(field.GetIndex(i, j), std::clamp(top, 0.0f, GetSize().z), surface);
        }
}

/// The field keeps only the highest surfaces.
void qdvFieldWorkpiece::FillMeshes(const VerifierUtil::qdvInitStockMesh& stock)
{
    qdvHeightField2d& field = GetHeightField();
    field.SetAllHeights(qdvHeightField2d::kNoMaterial);
    MeshNails import(*this, stock.GetMeshes().size());
    import.SetFloor(stock.GetBoundingBox().GetMinimum().z);
    for (const MeshPointer& mesh : stock.GetMeshes())
    {
        const MeshNails::Nails nails = import.FindMaterial(*mesh).front();
        for (std::size_t index = 0; index < nails.size(); ++index)
            if (!nails[index].empty() && nails[index].back().height > field.GetHeight(index))
                field.SetNail(index, std::min(nails[index].back().height, GetSize().z), nails[index].back().data);
    }
}

std::uint64_t qdvFieldWorkpiece::GetMemoryEstimate(float precision, const Box& box) const
{
    box.CheckInitialized();
    const Point size = box.GetMaximum() - box.GetMinimum();
    return ToByteCount(EstimateNailCount(size.x, precision) * EstimateNailCount(size.y, precision) *
                       qdvHeightField2d::GetBytesPerNail());
}

std::uint64_t qdvFieldWorkpiece::GetRenderMemoryEstimate() const
{
    constexpr std::uint64_t kPatchSize = 32; // cells a side
    constexpr std::uint64_t kBytesPerPatch = 127 * 1728;
    const auto countPatches = [](std::int32_t nails) { return (nails - 2) / kPatchSize + 1; };
    return countPatches(GetNailCountX()) * countPatches(GetNailCountY()) * kBytesPerPatch;
}

void qdvFieldWorkpiece::CreateRestorePoint(std::int64_t)
{
    misc::ThrowException("Verifier::qdvFieldWorkpiece::CreateRestorePoint: Restore is not supported for field-model.");
}
} // namespace Verifier
