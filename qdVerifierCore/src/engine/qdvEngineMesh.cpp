#include "foundation/qdException.h"
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/bodies/MeshSplitter.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierCore/src/triangulation/UprightNails.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <limits>

/// The stock as a mesh and as an STL file.
namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;

void WriteToSTL(const misc::qdstring& fileName, const Mesh& mesh)
{
    mesh.ValidateIndices(); // it may be the host's
    qdvSTLExport file(fileName, false);
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [a, b, c] = triangle.vertexIndices;
        file.AddTriangle(mesh.GetPoints()[a], mesh.GetPoints()[b], mesh.GetPoints()[c]);
    }
    file.Close();
}

/// The triangles as they are on the screen.
void WriteToSTL(const misc::qdstring& fileName, const StockPicture& picture)
{
    qdvSTLExport file(fileName, false);
    for (const auto& [a, b, c] : picture.GetTriangles())
        file.AddTriangle(a.position, b.position, c.position);
    file.Close();
}

struct VisibleStock
{
    misc::qdAutoPointer<qdvWorkpiece> whole;
    FineParts parts;
};

/// Out of a copy of the stock, or of some of its nails. Returns the finer parts without them, too: all of the stock
/// tells to which chunk a piece of these belongs, so that each one has its own.
FineParts RemoveChunksOf(qdvWorkpiece& stock, qdvExtFieldWorkpiece& copy, const FineParts& parts,
    const std::set<std::int32_t>& ids, ChunkSelection selection, const geom::TAlignedBox3<float>& space)
{
    const auto all = parts.IsEmpty() ? std::vector<qdvMaterialBoard>() : ReadMaterial(stock);
    RemoveChunks(copy, ids, selection);
    return parts.CopyWith([&](qdvExtFieldWorkpiece& part) { RemoveChunks(part, all, ids, selection); }, space);
}

/// Without the chunks that the host has hidden, and cut open where a setting wants it. Height fields have meshes only
/// as a whole.
VisibleStock GetVisibleStock(const CurrentStock& current, StockChunks& chunks, const FineParts& parts)
{
    const CurrentStock::Workpiece& shown = current.GetShown();
    const qdvExtFieldWorkpiece* const stock = shown->FindExtended();
    const auto section = GetTurningSection(*shown);
    const bool hasHiddenChunks = !chunks.GetHidden().empty();
    if (!stock || (!hasHiddenChunks && !section.IsValid()))
        return {shown, parts};
    if (hasHiddenChunks)
        chunks.BringUpToDate();
    const auto visible = stock->Clone();
    if (section.IsValid())
        RemoveBox(*visible, section);
    if (!hasHiddenChunks)
        return {visible, parts};
    return {visible, RemoveChunksOf(*shown, *visible, parts, chunks.GetHidden(), ChunkSelection::These, kEverywhere)};
}
} // namespace

void qdvEngine::SetMeshQuality(int quality)
{
    Call(
        [&]
        {
            if (quality == m_parameters.m_meshQuality)
                return;
            m_parameters.m_meshQuality = quality;
            if (!m_stock)
                return;
            m_chunks.OnStockChanged();
            m_display.ChangeLook();
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMesh(
    const misc::qdstring* fileName, float tolerance, bool withColors) const
{
    GetLogger() << L"qdvEngine::GetMesh " << misc::qdEndOfLine();
    return Look(
        [&]() -> MeshPointer
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::GetMesh");
            const qdvRuntime::MemoryReturn memory;
            if (!m_stock)
                return {};
            if (fileName && !m_stock->IsExtendedModel() && qdDebugSettings::GetDumpRenderedTriangles3x())
            {
                WriteToSTL(*fileName, m_display.Update());
                return {};
            }
            const bool hasColors =
                fileName && m_stock->HasLevelNails() && (withColors || qdDebugSettings::GetExportColorMesh());
            const Dual::KindFinder findKind = m_display.MakeKindFinder(hasColors);
            const auto [stock, fineParts] = GetVisibleStock(m_stock, m_chunks, m_display.FindPartsForMeshes());
            return ExportStock(
                *stock, {fileName, m_parameters.m_meshExportQuality, {tolerance, findKind, fineParts},
                            m_parameters.GetRefineFactorParallelNails(), hasColors, &GetSimulationList()});
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshAboveZLevel(float z, float tolerance) const
{
    constexpr float kFar = std::numeric_limits<float>::max();
    GetLogger() << L"qdvEngine::GetMeshAboveZLevel " << misc::qdEndOfLine();
    return Look(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::GetMeshAboveZLevel");
            return GetMeshInBoundingBox({-kFar, -kFar, z}, {kFar, kFar, kFar}, tolerance);
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshInBoundingBox(
    const Point& corner, const Point& oppositeCorner, float tolerance) const
{
    GetLogger() << L"qdvEngine::GetMeshInBoundingBox " << misc::qdEndOfLine();
    return Look(
        [&]() -> MeshPointer
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::GetMeshInBoundingBox");
            const qdvRuntime::MemoryReturn memory;
            if (!m_stock)
                return {};
            const qdvWorkpiece::Box stockBox = GetShownBox(*GetShownWorkpiece());
            geom::TAlignedBox3<float> space = kEverywhere; // sides outside of the stock cut nothing
            for (int axis = 0; axis < 3; ++axis)
            {
                const auto [low, high] = std::minmax({corner[axis], oppositeCorner[axis]});
                if (std::isunordered(low, high) || high < stockBox.min[axis] || low > stockBox.max[axis])
                    return misc::MakeAutoPointer<Mesh>(measures::qdMeasurable::Units::Metric);
                if (low >= stockBox.min[axis])
                    space.min[axis] = low;
                if (high <= stockBox.max[axis])
                    space.max[axis] = high;
            }
            const bool canBeReduced = m_stock->HasLevelNails();
            const float ofQuality = qdvTriangulator::GetTolerance(*m_stock, m_parameters.m_meshExportQuality);
            const auto [stock, fineParts] = GetVisibleStock(m_stock, m_chunks, m_display.FindPartsForMeshes());
            const MeshPointer mesh = ShowStock(*stock,
                {.tolerance = canBeReduced ? std::max(ofQuality, tolerance) : ofQuality,
                    .findKind = m_display.MakeKindFinder(false),
                    .fineParts = fineParts,
                    .space = space},
                m_parameters.GetRefineFactorParallelNails())
                                         ->CreateMesh();
            MeshSplitter::ClipMesh(*mesh, space);
            return mesh;
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetChunkMesh(
    int chunkId, const misc::qdstring* fileName, float tolerance) const
{
    const misc::qdPerformanceTimer timer;
    return Look(
        [&]() -> MeshPointer
        {
            if (!m_stock)
                return {};
            const qdvExtFieldWorkpiece& stock = RequireExtended(m_stock.Require(),
                "Verifier::qdvEngine::GetChunkMesh: GetChunkMesh not supported for 3axis "
                "(Heightfield) workpiece at current.");
            const StockChunks::Chunk* const found = m_chunks.Find(chunkId);
            const Point corner = stock.GetStockBox().min;
            const qdvWorkpiece::Box box = found ? found->box : qdvWorkpiece::Box{corner, corner};
            qdvWorkpiece::Box space = box.Grown(Dual::UprightNails::kSight * stock.GetPrecision());
            const auto chunk = CopyNails(stock, space);
            chunk->GetSpindleState().SetMode( // it comes as it looks in the whole
                ComesOutRound(stock) ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
            const FineParts parts = RemoveChunksOf(
                *m_stock, *chunk, m_display.FindPartsForMeshes(), {chunkId}, ChunkSelection::AllOthers, space);
            for (const FineParts::Part& part : parts.Get()) // with splinters that may lie anywhere in it
                space.Extend(part.stock->GetMaterialBox().Grown(stock.GetPrecision()));
            const MeshPointer mesh =
                ExportStock(*chunk, {fileName, m_parameters.m_meshExportQuality,
                                        {.tolerance = tolerance, .fineParts = parts, .space = space},
                                        m_parameters.GetRefineFactorParallelNails()});
            LogLine() << "GetChunkmesh(" << chunkId << ",...) completed in " << timer.GetElapsed() << " sec";
            return mesh;
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetCuttingResultMesh(const misc::qdstring* fileName, float tolerance) const
{
    return Look(
        [&]() -> MeshPointer
        {
            m_stock->FlushChanges();
            const auto removed = m_stock->HasLevelNails() ? m_followers.cuttingResults.MakeRemovedStock(*m_stock)
                                                          : misc::qdAutoPointer<qdvExtFieldWorkpiece>();
            return removed ? ExportStock(*removed, {fileName, m_parameters.m_meshExportQuality, {tolerance},
                                                       m_parameters.GetRefineFactorParallelNails()})
                           : MeshPointer();
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetOriginalStockMesh(const misc::qdstring* fileName) const
{
    return Look(
        [&]() -> MeshPointer
        {
            if (!m_stock)
                return {};
            const misc::qdPerformanceTimer timer;
            const MeshPointer mesh = CreateMeshOfDefinition(m_stock->GetInitialGeometry());
            if (fileName)
                WriteToSTL(*fileName, *mesh);
            LogLine() << "GetOriginalStockMesh() finished afer: " << timer.GetElapsed();
            return fileName ? MeshPointer() : mesh;
        });
}
} // namespace Verifier
