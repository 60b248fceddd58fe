#include "qdVerifierCore/src/offsetter/qdMeshOffsetterExt.h"

#include "foundation/float_mask_scope.h"
#include "meshes/GetTriangles.h"
#include "meshes/WeldVertices.h"
#include "meshes/qdMeshHelper.h"
#include "meshes/qdTFractedMesh.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/qdvInitStockOffsettedMesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
/// Moves what is next to zero there.
void SnapToZero(cadcam::qdTMesh<float>& mesh)
{
    constexpr float kTiny = 1e-12f;
    for (auto& point : mesh.GetPoints())
        for (int axis = 0; axis < 3; ++axis)
            if (std::abs(point[axis]) <= kTiny)
                point[axis] = 0;
}

/// How often the edges of a stock surface must be halved to keep the tolerance.
int CountLevels(double precision, double tolerance, bool extraRefinement)
{
    const double halvings = std::ceil(std::log2(precision * std::numbers::sqrt3 / tolerance));
    return static_cast<int>(std::clamp(halvings, 0.0, 20.0)) + 3 + (extraRefinement ? 3 : 0);
}
} // namespace

void qdMeshOffsetterExt::SetTargetMesh(const MeshPointer& mesh)
{
    mesh->Validate();
    m_targetMesh = cadcam::qdMeshHelper::CopyMesh(*mesh);
}

float qdMeshOffsetterExt::CalculatePrecision(float nailCount, float factor)
{
    m_precision = 0;
    if (m_targetMesh.IsNull())
        return 0;
    const auto box = m_targetMesh->GetBoundingBox();
    box.CheckInitialized();
    const double margins = 2 * std::abs(double{m_offset});
    const auto size = cadcam::qdTPoint3d<double>(box.GetMaximum()) - cadcam::qdTPoint3d<double>(box.GetMinimum()) +
                      cadcam::qdTPoint3d<double>{margins, margins, margins};
    double precision = std::sqrt((size.x * size.y + size.x * size.z + size.y * size.z) / nailCount);
    if (m_tolerance > 0)
        precision = std::min(precision, double{m_tolerance} * factor);
    return m_precision = static_cast<float>(precision);
}

qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CalculateOffset()
{
    const misc::float_mask_scope mask;
    SnapToZero(*m_targetMesh);
    m_target = std::make_unique<cadcam::TriangleTree>(cadcam::GetTriangles(*m_targetMesh));
    if (m_offset == 0)
        return cadcam::qdMeshHelper::CopyMesh(*m_targetMesh);
    if (m_target->IsEmpty())
        misc::ThrowException("Can't offset empty mesh");
    if (!(m_precision > 0))
        misc::ThrowException("Precision may not be zero or negative");
    if (m_offsetMode == kRefine && !(m_tolerance > 0))
        misc::ThrowException("Tolerance may not be zero or negative");
    return m_offsetMode == kRefine ? CreateRefinedSurface() : CreateSurface(m_precision);
}

qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CreateSurface(float precision) const
{
    const auto grown = misc::MakeAutoPointer<cadcam::qdTFractedMesh<float>>(precision, m_targetMesh->GetUnits());
    for (const auto& triangle : m_target->GetTriangles())
        grown->AddTriangle({triangle.corners, std::abs(m_offset)});

    qdvRecordedEngine engine;
    engine.SetProgressHandler(m_progressHandler);
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(precision);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    const auto create = [&engine](const VerifierUtil::qdvInitStockGeometry& geometry) -> qdvExtFieldWorkpiece&
    {
        engine.CreateStock(geometry, std::numeric_limits<float>::max());
        return dynamic_cast<qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece());
    };
    if (m_offset > 0)
        CombineWithMesh(create(VerifierUtil::qdvInitStockOffsettedMesh(grown)), *m_targetMesh, MeshBoolean::Unite);
    else
        CombineWithMesh(create(VerifierUtil::qdvInitStockMesh(m_targetMesh)), *grown, MeshBoolean::Subtract);
    const MeshPointer surface = engine.GetMesh(nullptr, 0, false);
    surface->SetUnits(m_targetMesh->GetUnits(), true);
    return TakeOuterShells(*surface);
}

qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::TakeOuterShells(const Mesh& surface) const
{
    std::vector<MeshPointer> shells;
    bool changed = false;
    cadcam::qdMeshHelper::SplitOrientedComponents(changed, shells, surface, {});
    const std::vector<bool> isInner = cadcam::qdMeshHelper::GetInnerMeshesFlags(shells);
    const auto result = misc::MakeAutoPointer<Mesh>(m_targetMesh->GetUnits());
    for (std::size_t i = 0; i < shells.size(); ++i)
        if (!isInner[i])
            result->Merge(*shells[i]);
    cadcam::WeldVertices(*result, 0); // each has brought the points of all
    return result;
}

/// Where a stock is too coarse for the target, a finer one may help, so there are three attempts.
qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CreateRefinedSurface() const
{
    constexpr int kAttempts = 3;
    constexpr float kFiner = 0.9f;
    constexpr double kFarOff = 2; // in tolerances
    const OffsetSurface surface(*m_target, m_offset);
    RefinedOffsetMesh best{{}, std::numeric_limits<double>::max()};
    float precision = m_precision;
    for (int attempt = 0; attempt < kAttempts && best.error > kFarOff * m_tolerance; ++attempt, precision *= kFiner)
    {
        const MeshPointer mesh = CreateSurface(precision);
        if (mesh->GetTrianglesCount() == 0)
            return mesh;
        const RefinedOffsetMesh refined = RefineOffsetMesh(*mesh, surface,
            {m_tolerance, precision, CountLevels(precision, m_tolerance, m_extraRefinement), m_progressHandler});
        if (refined.error < best.error)
            best = refined;
    }
    if (best.error > m_tolerance)
        LogLine() << "The offset mesh strays by " << best.error << " where its triangles leave no room for more.";
    return best.mesh;
}

float qdMeshOffsetterExt::GetClosestPointOnTarget(const Point& place, const Point&, Point& closest, Point& toClosest)
{
    if (!m_target)
        misc::ThrowException("Accessing QD_NULL pointer");
    const auto nearest = m_target->FindNearest(cadcam::TriangleTree::ExactPoint(place));
    if (!nearest)
        misc::ThrowException("Can't offset empty mesh");
    closest = Point(nearest->point);
    toClosest = Point(nearest->point - cadcam::TriangleTree::ExactPoint(place));
    return static_cast<float>(nearest->distance);
}
} // namespace Verifier
