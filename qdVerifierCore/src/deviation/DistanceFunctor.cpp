#include "qdVerifierCore/src/deviation/DistanceFunctor.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/qdPerformanceTimer.h"
#include "meshes/GetTriangles.h"
#include "meshes/MeshBorder.h"
#include "qdVerifierCore/src/bodies/HangWalls.h"
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/GetLogFolder.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Verifier::ge
{
namespace
{
using Triangle = cadcam::TriangleTree::Triangle;
using Triangles = std::vector<Triangle>;
using Crossings = cadcam::TriangleTree::Crossings;
using Point = cadcam::TriangleTree::Point;

std::ptrdiff_t CountAbove(const cadcam::TriangleTree& surface, const cadcam::TriangleTree::ExactPoint& place)
{
    constexpr double kAbove = 1e-6;
    thread_local Crossings crossings;
    surface.FindCrossings(place, 2, crossings);
    return std::ranges::count_if(
        crossings, [&place](const auto& crossing) { return crossing.height > place.z + kAbove; });
}

/// Whether a triangle has material right above it. Meshes can be inside out, so its normal doesn't tell; and open ones
/// can lie partly under others, so all of it must be covered. One whose normal has no more than `steepest` along Z is a
/// wall.
bool IsUnderside(const cadcam::TriangleTree& surface, const Triangle& triangle, double steepest)
{
    constexpr double kNearCorner = 0.99;
    if (std::abs(triangle.GetNormal().z) <= steepest)
        return false;
    const auto [a, b, c] = triangle.GetExactCorners(); // or it may lie above its own centre
    const auto center = (a + b + c) / 3;
    return CountAbove(surface, center) % 2 != 0 &&
           std::ranges::all_of(triangle.corners,
               [&](const Point& corner)
               {
                   const auto toCorner = cadcam::TriangleTree::ExactPoint(corner) - center;
                   return CountAbove(surface, center + toCorner * kNearCorner) > 0;
               });
}

/// A place near an underside would otherwise seem to deviate little, though all that was above it is gone.
void RemoveUndersides(cadcam::qdTMesh<float>& mesh)
{
    const double steepest = qdDebugSettings::GetPullDownMeshNormalZCountAsVerticalThresshold();
    const cadcam::TriangleTree surface(cadcam::GetTriangles(mesh));
    std::vector<char> isUnderside(mesh.GetTrianglesCount());
    misc::ParallelForMany(isUnderside.size(),
        [&](std::size_t i) { isUnderside[i] = IsUnderside(surface, surface.GetTriangles()[i], steepest); });
    cadcam::qdTMesh<float>::Triangles others;
    for (std::size_t i = 0; i < isUnderside.size(); ++i)
        if (!isUnderside[i])
            others.push_back(std::as_const(mesh).GetTriangles()[i]);
    mesh.GetTriangles() = std::move(others);
}

/// For who looks for faults. A file that can't be written is left out.
void WriteIfWanted(const Triangles& triangles, const char* name)
{
    if (!qdDebugSettings::GetPullDownMeshWriteDebugSTL())
        return;
    try
    {
        qdvSTLExport file(GetLogFolder() + name, false);
        for (const auto& [corners, owner] : triangles)
            file.AddTriangle(corners[0], corners[1], corners[2]);
        file.Close();
    }
    catch (const misc::qdException& exception)
    {
        LogLine() << exception.GetMessage();
    }
}

/// Patches that nearly meet would get a wall on each side of their seam.
cadcam::qdTMesh<float> CloseSeams(const cadcam::qdTMesh<float>& mesh, std::vector<std::string>& notes)
{
    const misc::qdPerformanceTimer timer;
    cadcam::qdTMesh<float> closed(mesh);
    const std::size_t sides = FindBorder(mesh).size();
    std::size_t left = sides;
    if (sides > 0)
        left = std::min(sides, SewSeams(closed, 0));
    notes.push_back("Eliminated " + std::to_string(sides - left) + " close parallel curtains from " +
                    std::to_string(sides) + " curtains in " + misc::ToString(timer.GetElapsed(), 0).ToUtf8() +
                    " seconds");
    return closed;
}

/// Makes a surface what a tool from above could reach at best: undersides go, and wherever it ends then, a wall hangs
/// down to its lowest point. The triangles get the owner. The notes are for the debug log, which only the engine's own
/// thread may write.
Triangles PullDown(const cadcam::qdTMesh<float>& mesh, std::int32_t owner, std::vector<std::string>& notes)
{
    notes.push_back("Starting pulldown for target mesh " + std::to_string(owner));
    notes.push_back("PullDownMesh input has " + std::to_string(mesh.GetTrianglesCount()) + " triangles");
    const misc::qdPerformanceTimer timer;
    WriteIfWanted(cadcam::GetTriangles(mesh), "PullDownMesh_0_Initial.stl");
    cadcam::qdTMesh<float> pulled = CloseSeams(mesh, notes);
    if (pulled.GetTrianglesCount() == 0)
        return {};
    const float floor = pulled.GetBoundingBox().GetMinimum().z;
    WriteIfWanted(cadcam::GetTriangles(pulled), "PullDownMesh_1_After_Consistency_Fixer.stl");
    RemoveUndersides(pulled);
    WriteIfWanted(cadcam::GetTriangles(pulled), "PullDownMesh_2_Visible_Triangles.stl");
    const auto curtainCount = static_cast<std::ptrdiff_t>(HangWalls(pulled, floor));
    const Triangles triangles = cadcam::GetTriangles(pulled, owner);
    WriteIfWanted({triangles.end() - curtainCount, triangles.end()}, "PullDownMesh_3_Result_Curtains.stl");
    WriteIfWanted(triangles, "PullDownMesh_5_Complete_Qd_Mesh.stl");
    notes.push_back("PullDownMesh output has " + std::to_string(triangles.size()) + " triangles, complete in " +
                    misc::ToString(timer.GetElapsed(), 0).ToUtf8() + " seconds");
    return triangles;
}

/// None is far below everything.
cadcam::TriangleTree::Crossing GetHighest(const Crossings& crossings)
{
    constexpr double kFarBelow = -1e30;
    if (crossings.empty())
        return {kFarBelow, 0};
    return std::ranges::max(crossings, {}, &cadcam::TriangleTree::Crossing::height);
}
} // namespace

DistanceFunctor::DistanceFunctor(std::vector<VerifierUtil::TargetData> targets, bool hasSeparateBodies)
    : m_targets(std::move(targets)), m_hasSeparateBodies(hasSeparateBodies)
{
}

/// A process that was forked during the preparation lacks the thread that goes on with it. It does the work anew, and
/// never destroys the future, which would wait for whatever thread has taken that one's place.
void DistanceFunctor::LeaveLostWork()
{
    const int process = platform::GetProcessId();
    if (std::exchange(m_process, process) == process || m_surface)
        return;
    new std::shared_future(std::move(m_preparation));
    m_model = Model::None;
}

bool DistanceFunctor::Prepare(Model model, bool pullDown, int signMode)
{
    LeaveLostWork();
    if (m_model != model)
    {
        constexpr auto kAsThreadsAllow = std::launch::async | std::launch::deferred;
        const bool isPulledDown = pullDown && model == Model::HeightField;
        m_preparation = std::async(kAsThreadsAllow, &DistanceFunctor::Build, m_targets, isPulledDown);
        m_surface = nullptr;
        m_isPulledDown = isPulledDown;
        m_model = model;
    }
    return std::exchange(m_signMode, signMode) != signMode;
}

void DistanceFunctor::WaitForPreparation()
{
    if (m_surface)
        return;
    const Model model = std::exchange(m_model, Model::None); // what fails now is tried again with the next question
    const Surface& surface = m_preparation.get();
    for (const std::string& note : surface.notes)
        LogLine() << note.c_str();
    misc::Require(!surface.triangles.IsEmpty(), "The targets have no triangles!");
    m_surface = &surface.triangles;
    m_isClosed = surface.isClosed;
    m_model = model;
}

DistanceFunctor::Surface DistanceFunctor::Build(const std::vector<VerifierUtil::TargetData>& targets, bool pullDown)
{
    Triangles all;
    std::vector<std::string> notes;
    bool isClosed = true;
    const auto closeCracks = [&](const cadcam::qdTMesh<float>& mesh)
    {
        constexpr float kCrack = 0.003f; // what rounded corners leave: wider ones would move faces that are measured
        if (IsClosed(mesh))
            return mesh;
        cadcam::qdTMesh<float> closed(mesh);
        SewNarrowSeams(closed, kCrack);
        isClosed = isClosed && IsClosed(closed);
        return closed;
    };
    for (std::size_t i = 0; i < targets.size(); ++i)
    {
        const auto owner = static_cast<std::int32_t>(i);
        const cadcam::qdTMesh<float>& mesh = *targets[i].mesh;
        const Triangles triangles =
            pullDown ? PullDown(mesh, owner, notes) : cadcam::GetTriangles(closeCracks(mesh), owner);
        if (triangles.empty())
            notes.push_back("Target does not contain a mesh!");
        all.insert(all.end(), triangles.begin(), triangles.end());
    }
    return {cadcam::TriangleTree(std::move(all)), isClosed, std::move(notes)};
}

/// The surface is at least as near as the line crosses it, which leaves few triangles to look at.
DistanceFunctor::Nearest DistanceFunctor::FindNearest(const ExactPoint& place, const Line& line) const
{
    constexpr double kRounding = 1e-5;
    double reach = std::numeric_limits<double>::max();
    for (const Crossing& crossing : line.crossings)
        reach = std::min(reach, std::abs(crossing.height - place[line.axis]) + kRounding);
    const auto nearest = m_surface->FindNearest(place, reach);
    return nearest ? *nearest : m_surface->FindNearest(place).value(); // heights on steep triangles may be wrong
}

DistanceFunctor::Crossing DistanceFunctor::FindTop(const ExactPoint& place) const
{
    thread_local Crossings crossings;
    m_surface->FindCrossings(place, 2, crossings);
    return GetHighest(crossings);
}

Deviation DistanceFunctor::GetDistanceAt3x(
    const Point& point, const Crossings& ofNail, float precision, bool hasZGouge) const
{
    constexpr double kStraightDown = -0.9986;
    const ExactPoint place(point);
    const Nearest nearest = FindNearest(place, {2, ofNail});
    const Crossing top = GetHighest(ofNail);
    const bool isBelow = top.height > place.z;
    const Deviation outside{static_cast<float>(nearest.distance), nearest.triangle->owner};
    const Deviation belowWall{static_cast<float>(-nearest.distance), nearest.triangle->owner};
    const Deviation belowTop{static_cast<float>(hasZGouge ? place.z - top.height : -nearest.distance), top.owner};

    const ExactPoint direction =
        nearest.distance > 0 ? (nearest.point - place) / nearest.distance : nearest.triangle->GetNormal();
    if (direction.z == 0 && precision > nearest.distance)
    {
        const ExactPoint step = direction * precision;
        const bool isBelowAhead = IsBelowTop(place + step);
        const bool isBelowBehind = IsBelowTop(place - step);
        if (isBelow)
        {
            const ExactPoint beyond = isBelowAhead ? place - step * 2.0 : place + step * 2.0;
            return isBelowAhead != isBelowBehind && !IsBelowTop(beyond) ? belowWall : belowTop;
        }
        if (!isBelowAhead || !isBelowBehind)
            return outside;
        // a gap that is narrower than the nails are apart
        const Crossing ahead = FindTop(place + step);
        const Crossing behind = FindTop(place - step);
        return {static_cast<float>(place.z - (ahead.height + behind.height) / 2),
            behind.height < ahead.height ? ahead.owner : behind.owner};
    }

    if (!isBelow)
        return outside;
    if (precision <= nearest.distance)
        return belowTop;
    if (direction.z > 0)
        return belowWall;
    if (direction.z <= kStraightDown)
        return belowTop;
    const ExactPoint step = Normalized(ExactPoint{direction.x, direction.y, 0}) * precision;
    const bool isBesideWall = IsBelowTop(place + step) != IsBelowTop(place - step);
    return isBesideWall ? belowWall : belowTop;
}

Deviation DistanceFunctor::GetDistanceAt5x(
    const Point& point, const Line& line, const Point& normal, const Point* toolAxis) const
{
    enum Mode
    {
        Refused = 0,
        BySurfaceNormal = 2,
        ByToolAxis = 3,
        Unsigned = 4,
        ByInsideTest = 5
    };
    constexpr double kOnSurface = 1e-6;

    const ExactPoint place(point);
    const Nearest nearest = FindNearest(place, line);
    const Deviation outside{static_cast<float>(nearest.distance), nearest.triangle->owner};
    const Deviation inside{static_cast<float>(-nearest.distance), nearest.triangle->owner};

    ExactPoint reference = nearest.triangle->GetNormal();
    switch (m_signMode)
    {
    case Refused:
        misc::ThrowException("Verifier::ge::DistanceFunctor::GetDistanceAt5x: Mode should not use DistToolComparer");
    case Unsigned:
        return outside;
    case ByInsideTest:
        if (nearest.distance <= kOnSurface)
            return {0, nearest.triangle->owner};
        return IsInside(place, line) ? inside : outside;
    case BySurfaceNormal:
        reference = ExactPoint(normal);
        break;
    case ByToolAxis:
        if (toolAxis)
            reference = ExactPoint(*toolAxis);
        break;
    default:
        break;
    }
    return Dot(place - nearest.point, reference) < 0 ? inside : outside;
}

/// Of targets with holes, two of three lines along the axes decide.
bool DistanceFunctor::IsInside(const ExactPoint& place, const Line& line) const
{
    const auto isInsideAlong = [&](int axis) { return m_surface->IsInsideAlong(place, axis % 3, m_hasSeparateBodies); };
    const bool isInside = cadcam::TriangleTree::IsInside(line.crossings, place[line.axis], m_hasSeparateBodies);
    return m_isClosed || isInside == isInsideAlong(line.axis + 1) ? isInside : isInsideAlong(line.axis + 2);
}
} // namespace Verifier::ge
