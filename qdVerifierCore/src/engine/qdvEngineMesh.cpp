#include "foundation/qdException.h"
#include "foundation/streams/qdLogger.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "meshes/WriteMeshToSTL.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"
#include "qdVerifierCore/src/stockmesh/MeshSplitter.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/turning/CreateTurnedMesh.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/turning/IsRotational.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>

/// The stock as a mesh and as an STL file.
namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;

/// Besides the whole mesh, which never is in memory, this is all that a file needs.
void WriteToSTL(const misc::qdstring& fileName, const qdvTriangulator& triangulator)
{
    qdvSTLExport file(fileName, false);
    triangulator.Triangulate(
        [&](std::span<const qdvTriangulator::Triangle> triangles)
        {
            for (const auto& [a, b, c] : triangles)
                file.AddTriangle(a, b, c);
        });
    file.Close();
}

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
void WriteToSTL(const misc::qdstring& fileName, const Picture& picture, bool hasColors)
{
    qdvSTLExport file(fileName, hasColors);
    for (const auto& [a, b, c] : picture)
        if (hasColors)
            file.AddTriangleWithColor(a.position, b.position, c.position, a.color == b.color ? a.color : c.color);
        else
            file.AddTriangle(a.position, b.position, c.position);
    file.Close();
}

/// A turning stock that is round comes out round.
qdKinetraVerifier::MeshPointer CreateRoundMesh(qdvExtFieldWorkpiece& stock)
{
    constexpr int kStepCount = 48;
    constexpr float kShare = 1e-5f;
    const VerifierUtil::TurningRotaryAxis axis = stock.GetSpindleState().GetTurningAxis();
    auto outlines = TraceProfile(
        CreateRotationalField(stock, axis), {.areWanted = true, .cosine = 1 - qdDebugSettings::GetEdgesThreshold()});
    for (auto& outline : outlines)
        cadcam::qdParallelSegmentsEliminator::Eliminate(outline, stock.GetRelativeEpsilon(kShare));
    return CreateTurnedMesh(outlines, axis, kStepCount);
}

bool IsRoundAndTurning(const qdvWorkpiece& workpiece)
{
    const auto* const stock = dynamic_cast<const qdvExtFieldWorkpiece*>(&workpiece);
    return stock && stock->Is3Ortho() && stock->GetSpindleState().IsOn() &&
           IsRotational(*stock, stock->GetSpindleState().GetTurningAxis());
}

/// With a file's name the mesh goes there, and nothing is returned.
qdKinetraVerifier::MeshPointer ExportMesh(
    qdvWorkpiece& workpiece, const misc::qdstring* fileName, float tolerance, int quality)
{
    workpiece.FlushChanges();
    if (IsRoundAndTurning(workpiece))
    {
        const auto mesh = CreateRoundMesh(dynamic_cast<qdvExtFieldWorkpiece&>(workpiece));
        if (!fileName)
            return mesh;
        WriteToSTL(*fileName, *mesh);
        return {};
    }

    const bool isReduced = tolerance != 0 && !qdDebugSettings::GetUseNailNeighbourTriangulator();
    const auto triangulator = qdvTriangulator::Create(
        workpiece, std::max(isReduced ? tolerance : 0, qdvTriangulator::GetTolerance(workpiece, quality)));
    if (!fileName)
        return triangulator->CreateMesh();
    if (!isReduced && !qdDebugSettings::GetUseNailNeighbourTriangulator())
    {
        WriteToSTL(*fileName, *triangulator);
        return {};
    }
    const auto mesh = triangulator->CreateMesh();
    cadcam::WriteMeshToSTL(*fileName, *mesh, true, true);
    const bool isWanted = isReduced && workpiece.GetRepresentation() == VerifierUtil::QDV_FM_DEXELBLOCK;
    return isWanted ? mesh : qdKinetraVerifier::MeshPointer();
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
            if (!m_workpiece)
                return;
            ++m_stockChangeCounter;
            m_parameters.InvalidateDisplay(qdvParameters::DisplayEvent::LookChanged);
        });
}

void qdvEngine::GetMeshQuality(int& quality)
{
    quality = m_parameters.m_meshQuality;
}

void qdvEngine::SetMeshExportQuality(int quality)
{
    m_parameters.m_meshExportQuality = quality;
}

int qdvEngine::GetMeshExportQuality()
{
    return m_parameters.m_meshExportQuality;
}

void qdvEngine::SetForceWatertightTriangulation(bool enable)
{
    m_parameters.m_forceWatertightTriangulation = enable;
}

bool qdvEngine::GetForceWatertightTriangulation() const
{
    return m_parameters.m_forceWatertightTriangulation;
}

void qdvEngine::SetMeshImportSmoothNormals(bool enable)
{
    m_parameters.m_meshImportSmoothNormals = enable;
}

bool qdvEngine::GetMeshImportSmoothNormals() const
{
    return m_parameters.m_meshImportSmoothNormals;
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMesh(
    const misc::qdstring* fileName, float tolerance, bool withColors) const
{
    GetLogger() << L"qdvEngine::GetMesh " << misc::qdEndOfLine();
    return Call(
        [&]() -> MeshPointer
        {
            if (!m_workpiece)
                return {};
            if (fileName && WritePicture(*fileName, tolerance, withColors || qdDebugSettings::GetExportColorMesh()))
                return {};
            return ExportMesh(*GetVisibleStock(), fileName, tolerance, m_parameters.m_meshExportQuality);
        });
}

/// Without the chunks that the host has hidden, and cut open where a setting wants it. Height fields have meshes only
/// as a whole.
misc::qdAutoPointer<qdvWorkpiece> qdvEngine::GetVisibleStock() const
{
    const auto& shown = GetShownWorkpiece();
    const auto* const stock = dynamic_cast<const qdvExtFieldWorkpiece*>(shown.Get());
    const auto section = GetTurningSection(*shown);
    const bool hasHiddenChunks = !m_chunkDetection.GetHiddenChunks().empty();
    if (!stock || (!hasHiddenChunks && !section.IsValid()))
        return shown;
    if (hasHiddenChunks)
        const_cast<qdvEngine&>(*this).BringChunksUpToDate();
    const auto visible = stock->Clone();
    if (hasHiddenChunks)
        Verifier::RemoveChunks(*visible, m_chunkDetection.GetHiddenChunks(), ChunkSelection::These);
    if (section.IsValid())
        RemoveBox(*visible, section);
    return visible;
}

/// Returns whether the host wants the triangles on the screen in the file, and the stock's model has such files.
bool qdvEngine::WritePicture(const misc::qdstring& fileName, float tolerance, bool withColors) const
{
    if (qdDebugSettings::GetUseNailNeighbourTriangulator())
        return false;
    const bool hasColors = withColors && m_workpiece->GetRepresentation() == VerifierUtil::QDV_FM_DEXELBLOCK;
    if (hasColors && tolerance != 0)
    {
        LogLine() << "WARNING: Colored STL files with decimation are not yet supported. If you need this feature "
                     "please contact Quandor.";
        return false;
    }
    if (!hasColors && (m_workpiece->IsExtendedModel() || !qdDebugSettings::GetDumpRenderedTriangles3x()))
        return false;
    auto& self = const_cast<qdvEngine&>(*this); // the picture is made when somebody needs it
    self.UpdateStockPicture();
    WriteToSTL(fileName, m_view.stockPicture->GetTriangles(), hasColors);
    return true;
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshAboveZLevel(float z, float tolerance) const
{
    constexpr float kFar = std::numeric_limits<float>::max();
    GetLogger() << L"qdvEngine::GetMeshAboveZLevel " << misc::qdEndOfLine();
    return GetMeshInBoundingBox({-kFar, -kFar, z}, {kFar, kFar, kFar}, tolerance);
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshInBoundingBox(
    const Point& corner, const Point& oppositeCorner, float tolerance) const
{
    GetLogger() << L"qdvEngine::GetMeshInBoundingBox " << misc::qdEndOfLine();
    return Call(
        [&]() -> MeshPointer
        {
            if (!m_workpiece)
                return {};
            const Point stockMinimum = GetShownWorkpiece()->GetStockBox().GetMinimum();
            const Point stockMaximum = GetShownWorkpiece()->GetStockBox().GetMaximum();
            for (int axis = 0; axis < 3; ++axis)
                if (std::isunordered(corner[axis], oppositeCorner[axis]) ||
                    std::max(corner[axis], oppositeCorner[axis]) < stockMinimum[axis] ||
                    std::min(corner[axis], oppositeCorner[axis]) > stockMaximum[axis])
                    return misc::MakeAutoPointer<Mesh>(measures::qdMeasurable::Units::Metric);

            const bool canBeReduced = m_workpiece->GetRepresentation() == VerifierUtil::QDV_FM_DEXELBLOCK;
            const MeshPointer mesh =
                qdvTriangulator::CreateForPart(*GetVisibleStock(), canBeReduced ? std::max(0.0f, tolerance) : 0,
                    {Minimum(corner, oppositeCorner), Maximum(corner, oppositeCorner)})
                    ->CreateMesh();
            for (int axis = 0; axis < 3; ++axis)
            {
                const auto [low, high] = std::minmax({corner[axis], oppositeCorner[axis]});
                if (low >= stockMinimum[axis])
                    MeshSplitter::ClipMesh(*mesh, axis, low, MeshSplitter::Side::Above);
                if (high <= stockMaximum[axis])
                    MeshSplitter::ClipMesh(*mesh, axis, high, MeshSplitter::Side::Below);
            }
            return mesh;
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetChunkMesh(
    int chunkId, const misc::qdstring* fileName, float tolerance) const
{
    return Call(
        [&]() -> MeshPointer
        {
            if (!m_workpiece)
                return {};
            m_workpiece->FlushChanges();
            const qdvExtFieldWorkpiece* const stock = FindExtendedStock();
            if (!stock)
                misc::ThrowException("Verifier::qdvEngine::GetChunkMesh: GetChunkMesh not supported for 3axis "
                                     "(Heightfield) workpiece at current.");
            const auto chunk = stock->Clone();
            qdvChunkDetection().Update(*chunk, qdvChunkDetection::Numbering::KeepIds);
            Verifier::RemoveChunks(*chunk, {chunkId}, ChunkSelection::AllOthers);
            return ExportMesh(*chunk, fileName, tolerance, m_parameters.m_meshExportQuality);
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetCuttingResultMesh(const misc::qdstring* fileName, float tolerance) const
{
    return Call(
        [&]() -> MeshPointer
        {
            m_workpiece->FlushChanges();
            const qdvExtFieldWorkpiece* const stock = FindExtendedStock();
            const auto removed = stock && stock->Is3Ortho() ? m_cuttingResults.MakeRemovedStock(*stock)
                                                            : misc::qdAutoPointer<qdvExtFieldWorkpiece>();
            return removed ? ExportMesh(*removed, fileName, tolerance, m_parameters.m_meshExportQuality)
                           : MeshPointer();
        });
}

qdKinetraVerifier::MeshPointer qdvEngine::GetOriginalStockMesh(const misc::qdstring* fileName) const
{
    return Call(
        [&]() -> MeshPointer
        {
            if (!m_workpiece)
                return {};
            const MeshPointer mesh = CreateMeshOfDefinition(m_workpiece->GetInitialGeometry());
            if (!fileName)
                return mesh;
            WriteToSTL(*fileName, *mesh);
            return {};
        });
}
} // namespace Verifier
