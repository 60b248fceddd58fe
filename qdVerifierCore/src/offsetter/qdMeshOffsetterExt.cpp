#include "qdVerifierCore/src/offsetter/qdMeshOffsetterExt.h"

#include "foundation/Require.h"
#include "foundation/float_mask_scope.h"
#include "meshes/GetTriangles.h"
#include "meshes/MeshBorder.h"
#include "meshes/WeldVertices.h"
#include "meshes/qdMeshHelper.h"
#include "meshes/qdTFractedMesh.h"
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"

#include <algorithm>
#include <cmath>
#include <tuple>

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
    m_precision = GetPrecision(nailCount);
    if (m_tolerance > 0)
        m_precision = std::min(m_precision, static_cast<float>(double{m_tolerance} * factor));
    return m_precision;
}

float qdMeshOffsetterExt::GetPrecision(double nailCount) const
{
    const auto box = m_targetMesh->GetBoundingBox();
    box.CheckInitialized();
    const double margins = 2 * std::abs(double{m_offset});
    const auto size = cadcam::qdTPoint3d<double>(box.GetMaximum()) - cadcam::qdTPoint3d<double>(box.GetMinimum()) +
                      cadcam::qdTPoint3d<double>{margins, margins, margins};
    return static_cast<float>(std::sqrt((size.x * size.y + size.x * size.z + size.y * size.z) / nailCount));
}

qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CalculateOffset()
{
    const misc::float_mask_scope mask;
    SnapToZero(*m_targetMesh);
    m_target = std::make_unique<cadcam::TriangleTree>(cadcam::GetTriangles(*m_targetMesh));
    if (m_offset == 0)
        return cadcam::qdMeshHelper::CopyMesh(*m_targetMesh);
    misc::Require(!m_target->IsEmpty(), "Can't offset empty mesh");
    misc::Require(m_precision > 0, "Precision may not be zero or negative");
    misc::Require(m_offsetMode != kRefine || m_tolerance > 0, "Tolerance may not be zero or negative");
    return m_offsetMode == kRefine ? CreateRefinedSurface() : CreateSurface(*m_target, m_precision, std::abs(m_offset));
}

qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CreateSurface(
    const cadcam::TriangleTree& target, float precision, float distance) const
{
    const auto grown = misc::MakeAutoPointer<cadcam::qdTFractedMesh<float>>(precision, m_targetMesh->GetUnits());
    for (const auto& triangle : target.GetTriangles())
        grown->AddTriangle({triangle.corners, distance});

    qdvRecordedEngine engine;
    engine.SetProgressHandler(m_progressHandler);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    const auto combine = [&](const VerifierUtil::qdvInitStockGeometry& geometry, const auto& mesh, MeshBoolean how)
    {
        engine.CreateStock({.model = VerifierUtil::QDV_FM_DEXELBLOCK, .precision = precision}, geometry,
            std::numeric_limits<float>::max());
        qdvExtFieldWorkpiece& stock = *engine.GetActiveWorkpiece().FindExtended();
        CombineWithMesh(stock, mesh, how);
        return m_offsetMode == kRefine ? CreateFineMesh(stock) : engine.GetMesh(nullptr, 0, false);
    };
    const MeshPointer surface =
        m_offset > 0 ? combine(VerifierUtil::qdvInitStockOffsettedMesh(grown), *m_targetMesh, MeshBoolean::Unite)
                     : combine(VerifierUtil::qdvInitStockMesh(m_targetMesh), *grown, MeshBoolean::Subtract);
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

/// What is left out at this stage is far below the tolerance, but saves most of the time of the refinement.
qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CreateFineMesh(qdvExtFieldWorkpiece& stock) const
{
    constexpr float kInBlocks = 0.1f; // of the tolerance
    constexpr float kInAll = 0.3f;
    const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
    Dual::Surface surface = std::move(Dual::StockSurface(
        stock, {.tolerance = kInBlocks * m_tolerance, .threadCount = threadCount, .progressHandler = m_progressHandler})
                                          .Get());
    Dual::ReduceSurface(surface, {kInAll * m_tolerance, stock.GetPrecision()}, threadCount, m_progressHandler);
    return qdvExtFieldTriangulator(std::move(surface)).CreateMesh();
}

/// CAD systems make far more triangles than this takes, and each of them costs time wherever distances are measured.
/// Where faces or triangles don't quite meet, half of the tolerance is for closing the cracks.
cadcam::TriangleTree qdMeshOffsetterExt::ReduceTarget(float tolerance) const
{
    constexpr float kAnyThickness = -1; // thin plates count as well
    Mesh mesh(*m_targetMesh);
    if (!IsClosed(mesh))
        tolerance /= 2;
    SewNarrowSeams(mesh, tolerance);
    Dual::Surface surface = Dual::ToSurface(mesh);
    Dual::ReduceSurface(surface, {tolerance, kAnyThickness}, qdvTriangulator::GetThreadCount(), m_progressHandler);
    return cadcam::TriangleTree(cadcam::GetTriangles(*qdvExtFieldTriangulator(std::move(surface)).CreateMesh()));
}

/// Where the stock's surface misses a tip or the bottom of a narrow gap, one of a stock that ends a little nearer to
/// the target reaches beyond it. But what lies beyond a sharp tip gets tangled there, so that comes later. Where
/// nothing else helps, points stay back. Ways that turn out early not to keep the tolerance are only gone to their end
/// if all do.
qdMeshOffsetterExt::MeshPointer qdMeshOffsetterExt::CreateRefinedSurface() const
{
    constexpr float kOfTarget = 0.1f; // of the tolerance
    constexpr double kNearly = 1.05;  // the error is rather told too high
    constexpr float kExtra = 0.5f;
    constexpr double kMostNails = 2e6; // unless the host wants more
    constexpr int kMore = 3;           // halvings, where triangles lie askew
    struct Attempt
    {
        float finer;
        float margin; ///< in nail distances
        bool mayFold; ///< unless points stay back where there is no room for them
    };
    const float distance = std::abs(m_offset);
    // A piece of the round parts that is one nail distance long strays by an eighth of the tolerance.
    const float wanted = std::sqrt(m_tolerance * distance) * (m_extraRefinement ? kExtra : 1);
    const float precision = std::min(m_precision, std::max(wanted, GetPrecision(kMostNails)));
    const int halvings = std::max(0, static_cast<int>(std::ceil(std::log2(precision / m_tolerance)))) + kMore;
    const cadcam::TriangleTree reduced = ReduceTarget(kOfTarget * m_tolerance);
    const bool isFine = 2 * reduced.GetTriangles().size() < m_target->GetTriangles().size(); // else it isn't worth it
    const cadcam::TriangleTree& target = isFine ? reduced : *m_target;
    const float spent = isFine ? kOfTarget * m_tolerance : 0;
    const float tolerance = m_tolerance - spent;
    const OffsetSurface surface(target, distance);
    RefinedOffsetMesh best{
        misc::MakeAutoPointer<Mesh>(m_targetMesh->GetUnits()), std::numeric_limits<double>::max(), 0};
    const auto getRank = [&](const RefinedOffsetMesh& refined)
    { return std::tuple(std::max(refined.error, kNearly * tolerance), refined.cuts); };
    std::vector<std::pair<MeshPointer, OffsetRefinement>> postponed;
    const auto isGood = [&] { return best.error <= kNearly * tolerance && best.cuts == 0; };
    const auto refine = [&](const MeshPointer& mesh, OffsetRefinement how, bool isLastWay)
    {
        how.isLastWay = isLastWay;
        const auto refined = RefineOffsetMesh(*mesh, surface, how, m_progressHandler);
        if (!refined)
            postponed.emplace_back(mesh, how);
        else if (getRank(*refined) < getRank(best))
            best = *refined;
    };
    for (const auto& [finer, margin, mayFold] : {Attempt{1, 0, true}, Attempt{1, 0.3f, true},
             Attempt{0.7f, 0.05f, true}, Attempt{0.7f, 0.15f, true}, Attempt{0.7f, 0, false}, Attempt{1, 0, false}})
    {
        const float nails = finer * precision;
        const MeshPointer mesh = CreateSurface(target, nails, distance - std::min(margin * nails, distance / 2));
        if (mesh->GetTrianglesCount() == 0)
            break;
        refine(mesh, {tolerance, nails, halvings, m_offset < 0, mayFold}, false);
        if (isGood())
            break;
    }
    for (std::size_t i = 0; i < postponed.size() && !isGood(); ++i)
        refine(postponed[i].first, postponed[i].second, true);
    if (best.mesh->GetTrianglesCount() == 0)
        return best.mesh;
    if (best.error > tolerance)
        LogLine() << "The offset mesh strays by " << best.error + spent
                  << " where its triangles leave no room for more.";
    if (best.cuts > 0)
        LogLine() << "The offset mesh cuts itself: " << best.cuts << " pairs of its triangles go through each other.";
    return best.mesh;
}

float qdMeshOffsetterExt::GetClosestPointOnTarget(const Point& place, const Point&, Point& closest, Point& toClosest)
{
    misc::Require(m_target, "Accessing QD_NULL pointer");
    const auto nearest = m_target->FindNearest(cadcam::TriangleTree::ExactPoint(place));
    misc::Require(nearest, "Can't offset empty mesh");
    closest = Point(nearest->point);
    toClosest = Point(nearest->point - cadcam::TriangleTree::ExactPoint(place));
    return static_cast<float>(nearest->distance);
}
} // namespace Verifier
