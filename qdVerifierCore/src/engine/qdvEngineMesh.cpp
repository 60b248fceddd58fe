/*
 * Turns the stock, or a part of it, into a triangle mesh that is returned or written to an STL
 * file. The methods first fill a SurfaceWish with tolerance and space, then GetVisibleStock or
 * LeaveOutChunks picks the stock to show and may alter the wish, and last comes the export or the
 * triangulator. That order matters, because chunks can be left out either by cutting a copy of the
 * stock or by a change noted in the wish. The stock of the engine itself isn't cut by this.
 */
#include "foundation/qdException.h"
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/bodies/MeshSplitter.h"
#include "qdVerifierCore/src/chunks/RemoveFromSurface.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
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
using Point = cadcam::qdTPoint3d<float>;

// The indices are checked before the file is opened and before they are used as subscripts, which
// aren't checked on their own.
void WriteToSTL(const misc::qdstring& fileName, const Mesh& mesh)
{
    mesh.ValidateIndices(); // the mesh may come from the host
    qdvSTLExport file(fileName, false);
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [a, b, c] = triangle.vertexIndices;
        file.AddTriangle(mesh.GetPoints()[a], mesh.GetPoints()[b], mesh.GetPoints()[c]);
    }
    file.Close();
}

/// Writes the triangles that are shown on the screen.
void WriteToSTL(const misc::qdstring& fileName, const StockPicture& picture)
{
    qdvSTLExport file(fileName, false);
    for (const auto& [a, b, c] : picture.GetTriangles())
        file.AddTriangle(a.position, b.position, c.position);
    file.Close();
}

using Stock = CurrentStock::Workpiece;

/// Returns a stock without some of its chunks. A turning stock is copied, since a turning chunk shows everything that
/// it sweeps. Otherwise only the wish for the surface changes, so that the other chunks look as before. Pieces that
/// only refined parts show are treated like the largest chunk.
Stock LeaveOutChunks(
    const Stock& stock, StockChunks& chunks, std::set<std::int32_t> ids, ChunkSelection selection, SurfaceWish& wish)
{
    // The stock must be an extended model, since the result of FindExtended() is used unchecked.
    // GetVisibleStock returns early for height fields, and GetChunkMesh calls RequireExtended
    // first.
    const qdvExtFieldWorkpiece& boards = *stock->FindExtended();
    const bool hidesSlits = // those between upright nails; refined parts show more than the nails of a copy
        !stock->HasLevelNails() && !boards.GetWireCuts().IsEmpty() && wish.fineParts.IsEmpty();
    if (HasRoundMesh(*stock) || hidesSlits)
    {
        // The chunks are removed from the copy, so the wish needs no change in this case.
        const auto rest = boards.Clone();
        RemoveChunks(*rest, ids, selection);
        return rest;
    }
    const auto& all = chunks.Get();
    const auto largest = std::ranges::max_element(all, {}, &StockChunks::Chunk::surfacePointCount);
    if (largest != all.end() && ids.contains(largest->id))
    {
        // Pieces without a chunk carry kNone. If chunks have 500 and 80 points and the first is in
        // ids, kNone joins it: such pieces vanish with it under These and stay with it under
        // AllOthers.
        ids.insert(qdvVertexData::kNone);
        if (!wish.fineParts.IsEmpty())
            wish.space = kEverywhere;
    }
    // Runs later, when the surface is made. It therefore captures copies of ids and of the pointer
    // to the stock, as references to them would dangle by then.
    wish.change = [=](Dual::Surface& surface, geom::TAlignedBox3<float>& space)
    { return RemoveFromSurface(surface, *stock, ids, selection, space); };
    return stock;
}

/// The stock without hidden chunks, cut open if a setting wants that. Height fields always have their whole mesh.
Stock GetVisibleStock(const CurrentStock& current, StockChunks& chunks, SurfaceWish& wish)
{
    Stock stock = current.GetShown();
    if (!stock->IsExtendedModel())
        return stock;
    // Without hidden chunks their division doesn't matter here, so the work of updating it is
    // saved.
    if (!chunks.GetHidden().empty())
        chunks.BringUpToDate();
    if (const auto section = GetTurningSection(*stock); section.IsValid())
    {
        // The section is cut out of a copy. Chunks that are hidden as well are then left out of
        // this opened copy, not of the whole stock.
        const auto open = stock->FindExtended()->Clone();
        RemoveBox(*open, section);
        stock = open;
    }
    if (chunks.GetHidden().empty())
        return stock;
    // Otherwise pieces of the surface would be cut off, and it would be unknown to which chunk they belong.
    wish.space = kEverywhere;
    return LeaveOutChunks(stock, chunks, chunks.GetHidden(), ChunkSelection::These, wish);
}
} // namespace

void qdvEngine::SetMeshQuality(int quality)
{
    // The same quality again costs nothing. Without a stock the number is only stored, as there
    // are neither chunks nor a picture to renew.
    if (quality == m_parameters.m_meshQuality)
        return;
    m_parameters.m_meshQuality = quality;
    if (!m_stock)
        return;
    m_chunks.OnStockChanged();
    m_display.ChangeLook();
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMesh(
    const misc::qdstring* fileName, float tolerance, bool withColors) const
{
    GetLogger() << L"qdvEngine::GetMesh " << misc::qdEndOfLine();
    const qdvScopedDurationLog duration("Verifier::qdvEngine::GetMesh");
    const qdvRuntime::MemoryReturn memory;
    if (!m_stock)
        return {};
    // With this debug setting a height field isn't triangulated for the export. The triangles of
    // the display go to the file, and the caller gets an empty pointer.
    if (fileName && !m_stock->IsExtendedModel() && qdDebugSettings::GetDumpRenderedTriangles3x())
    {
        WriteToSTL(*fileName, m_display.Update());
        return {};
    }
    // Colours need a file, a stock with level nails, and a request by the argument or by the debug
    // setting.
    const bool hasColors =
        fileName && m_stock->HasLevelNails() && (withColors || qdDebugSettings::GetExportColorMesh());
    SurfaceWish wish = m_display.WishMesh(tolerance);
    wish.findKind = m_display.MakeKindFinder(hasColors);
    // The wish must be complete in tolerance and kind before this call, and must be handed on
    // after it, since hidden chunks may have changed it.
    const Stock stock = GetVisibleStock(m_stock, m_chunks, wish);
    return ExportStock(*stock, {fileName, m_parameters.m_meshExportQuality, wish, hasColors, &GetSimulationList()});
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshAboveZLevel(float z, float tolerance) const
{
    constexpr float kFar = std::numeric_limits<float>::max();
    GetLogger() << L"qdvEngine::GetMeshAboveZLevel " << misc::qdEndOfLine();
    const qdvScopedDurationLog duration("Verifier::qdvEngine::GetMeshAboveZLevel");
    // The far corners leave x and y unlimited. For a stock from z = 0 to 10, a level of 5 cuts at
    // 5, a level of -1 cuts nothing, and a level of 12 gives an empty mesh.
    return GetMeshInBoundingBox({-kFar, -kFar, z}, {kFar, kFar, kFar}, tolerance);
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshInBoundingBox(
    const Point& corner, const Point& oppositeCorner, float tolerance) const
{
    GetLogger() << L"qdvEngine::GetMeshInBoundingBox " << misc::qdEndOfLine();
    const qdvScopedDurationLog duration("Verifier::qdvEngine::GetMeshInBoundingBox");
    const qdvRuntime::MemoryReturn memory;
    if (!m_stock)
        return {};
    const qdvWorkpiece::Box stockBox = GetShownBox(*GetShownWorkpiece());
    geom::TAlignedBox3<float> space = kEverywhere; // without limits, nothing is cut off
    for (int axis = 0; axis < 3; ++axis)
    {
        // The corners may come in any order. For a stock from 0 to 100, corners at 80 and 20 limit
        // the space to 20 to 80, while -5 and 50 set only the upper limit. A box beside the stock
        // or a NaN gives an empty mesh, unlike the empty pointer for a missing stock.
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
    // With level nails the coarser tolerance wins: 0.1 from the quality and 0.5 from the caller
    // give 0.5, while 0.05 from the caller gives 0.1. For other stocks the caller's tolerance has
    // no effect.
    SurfaceWish wish = m_display.WishMesh(canBeReduced ? std::max(ofQuality, tolerance) : ofQuality, space);
    wish.findKind = m_display.MakeKindFinder(false);
    const Stock stock = GetVisibleStock(m_stock, m_chunks, wish);
    const MeshPointer mesh = CreateTriangulator(*stock, wish)->CreateMesh();
    // Clips to the local space and not to wish.space, because GetVisibleStock lifts the limits of
    // the wish when chunks are hidden.
    MeshSplitter::ClipMesh(*mesh, space);
    return mesh;
}

qdKinetraVerifier::MeshPointer qdvEngine::GetChunkMesh(
    int chunkId, const misc::qdstring* fileName, float tolerance) const
{
    const misc::qdPerformanceTimer timer;
    if (!m_stock)
        return {};
    RequireExtended(m_stock.Require(), "Verifier::qdvEngine::GetChunkMesh: GetChunkMesh not supported for 3axis "
                                       "(Heightfield) workpiece at current.");
    const StockChunks::Chunk* const found = m_chunks.Find(chunkId);
    const Point corner = m_stock->GetStockBox().min;
    // For an unknown id the box shrinks to one corner of the stock. The export still runs, with
    // the chunks of all other ids left out.
    const qdvWorkpiece::Box box = found ? found->box : qdvWorkpiece::Box{corner, corner};
    // Refined parts may show more of the chunk than its nails do, close to them.
    SurfaceWish wish =
        m_display.WishMesh(tolerance, box.Grown(GetReachOfSurfaceData(*m_stock) + m_stock->GetPrecision()));
    // Starts from the whole stock and not from GetVisibleStock, so neither hidden chunks nor the
    // turning section affect the mesh.
    const Stock chunk = LeaveOutChunks(m_stock.GetWhole(), m_chunks, {chunkId}, ChunkSelection::AllOthers, wish);
    const MeshPointer mesh = ExportStock(*chunk, {fileName, m_parameters.m_meshExportQuality, wish});
    LogLine() << "GetChunkmesh(" << chunkId << ",...) completed in " << timer.GetElapsed() << " sec";
    return mesh;
}

qdKinetraVerifier::MeshPointer qdvEngine::GetCuttingResultMesh(const misc::qdstring* fileName, float tolerance)
{
    const auto removed = m_stock->HasLevelNails() ? m_followers.cuttingResults.MakeRemovedStock(*m_stock)
                                                  : misc::qdAutoPointer<qdvExtFieldWorkpiece>();
    // This wish doesn't come from m_display, so the refinement factor has to be set here. If there
    // is no removed stock, as without level nails, the result is an empty pointer and no file is
    // written.
    const SurfaceWish wish{.tolerance = tolerance, .refineFactor = m_parameters.GetRefineFactorParallelNails()};
    return removed ? ExportStock(*removed, {fileName, m_parameters.m_meshExportQuality, wish}) : MeshPointer();
}

qdKinetraVerifier::MeshPointer qdvEngine::GetOriginalStockMesh(const misc::qdstring* fileName) const
{
    if (!m_stock)
        return {};
    const misc::qdPerformanceTimer timer;
    // Made from the definition of the stock, so cuts don't show and hidden chunks play no part.
    const MeshPointer mesh = CreateMeshOfDefinition(m_stock->GetInitialGeometry());
    if (fileName)
        WriteToSTL(*fileName, *mesh);
    LogLine() << "GetOriginalStockMesh() finished afer: " << timer.GetElapsed();
    // With a file name the mesh goes to the file alone, and the caller gets an empty pointer.
    return fileName ? MeshPointer() : mesh;
}
} // namespace Verifier
