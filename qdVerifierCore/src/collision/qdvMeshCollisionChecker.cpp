/*
 * Finds where the stock comes as near to registered meshes as their safety distances, and reports
 * it. Each mesh keeps its last measured clearances; a move, new distances, or a relevant change of
 * stock, spindle or settings drops them. A check first compares the conditions with those of the
 * last one, then measures what has no clearances, looks for the violated distance and builds the
 * reports. For a turning stock that isn't rotational, stock and mesh are both brought into the
 * half-plane beside the axis before they are compared. Showing the meshes reads the same
 * clearances and measures nothing.
 */
#include "qdVerifierCore/src/collision/qdvMeshCollisionChecker.h"

#include "foundation/qdException.h"
#include "meshes/GetTriangles.h"
#include "qdVerifierCore/src/bodies/CheckExtent.h"
#include "qdVerifierCore/src/collision/ClearanceMeter.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

namespace Verifier
{
namespace
{
constexpr int kAllMeshes = -1;

qdvDebugDrawGroup& GetDebugGroup()
{
    return qdvDebugDrawGroup::Get("qdvMeshCollisionChecker");
}

bool IsDebugged(int id)
{
    // The id counts here only while the debug switch is on, whereas `VisitShownMeshes` obeys it
    // without the switch.
    const int only = qdDebugSettings::GetDebugOnlyMeshIdx();
    return qdDebugSettings::GetDebugCollisionMesh() && (only == kAllMeshes || only == id);
}

/// Hosts may give a rotation any length, as they may for moves.
MATH::Frame<float> Normalize(const MATH::Frame<float>& placement)
{
    return {placement.position, placement.rotation.Normalized()};
}

qdvExtFieldWorkpiece& RequireCheckableStock(qdvWorkpiece& stock)
{
    return RequireExtended(stock, "Cannot check collisions of meshes against 3x-model yet!");
}

using Point = cadcam::qdTPoint3d<float>;
using Vector = qdvSpindleAxis::Vector;
using Corners = ClearanceMeter::Corners;
using Triangle = cadcam::TriangleTree::Triangle;

/// Calls `use` for pieces of a triangle, by corners as the axis sees them, and with these corners in the half-plane.
/// Distances from the axis change unevenly, so it is divided where they do most. What surely lies outside of the space
/// is left out.
class Turner
{
public:
    Turner(const qdvSpindleAxis& axis, const qdvTurnedSpace& space, double tolerance)
        : m_axis(axis), m_space(space), m_tolerance(tolerance)
    {
    }

    void Turn(const Corners& corners, const ClearanceMeter::Measure& use, int depth = 0) const
    {
        Corners seen;
        std::ranges::transform(corners, seen.begin(), [&](const Vector& corner) { return m_axis.ToSpindle(corner); });
        // Tested before the division, so a piece that has left the space ends its branch at once
        // instead of being cut further.
        if (IsOutside(seen, m_space))
            return;
        const auto getRadius = [](const Vector& place) { return std::hypot(place.y, place.z); };
        // Bounds the recursion when rounding or a tiny tolerance would keep an edge above the
        // limit: at depth 30 the loop below is skipped and the piece is used as it is.
        constexpr int kDeepest = 30;
        // Starting at the tolerance leaves `side` at -1 unless an edge sags by more than that;
        // among those that do, the worst is cut.
        double most = m_tolerance;
        int side = -1;
        for (int i = 0; i < 3 && depth < kDeepest; ++i)
        {
            const Vector& from = seen[i];
            const Vector& to = seen[(i + 1) % 3];
            // How far the straight edge in the half-plane would miss the true distance at its
            // middle. From y, z = (10, 0) to (0, 10) the mean of the ends is 10, but the middle
            // (5, 5) is only 7.07 from the axis, so the sag is 2.93.
            const double sag = (getRadius(from) + getRadius(to)) / 2 - getRadius((from + to) / 2);
            if (sag > most)
            {
                most = sag;
                side = i;
            }
        }
        if (side >= 0)
        {
            // Cuts the corners as they were given, not those in `seen`, because the next call
            // transforms them to the spindle again. Both halves keep the order of the corners.
            const Vector& from = corners[side];
            const Vector& to = corners[(side + 1) % 3];
            const Vector& other = corners[(side + 2) % 3];
            const Vector middle = (from + to) / 2;
            Turn({from, middle, other}, use, depth + 1);
            Turn({middle, to, other}, use, depth + 1);
            return;
        }
        // Turns the place about the axis into the half-plane: y = 3, z = 4 becomes y = 5, z = 0,
        // while x stays.
        for (Vector& corner : seen)
            corner = {corner.x, getRadius(corner), 0};
        use(corners, seen);
    }

private:
    // Kept by reference, so the axis must outlive the Turner.
    const qdvSpindleAxis& m_axis;
    qdvTurnedSpace m_space;
    double m_tolerance;
};

/// As `MeasureClearance`, for all places that the stock passes while it turns. All is measured in the half-plane beside
/// the axis, x along it, y the distance from it: what turns comes as near to something there as in space.
std::vector<Clearance> MeasureTurnedClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    const qdvSpindleAxis axis(workpiece.GetSpindleState().GetTurningAxis());
    const qdvTurnedSpace material = FindMaterialAround(axis, workpiece, {});
    if (material.IsEmpty())
        return {};
    // Mesh pieces surely outside of this are dropped, so it must be grown by the full reach;
    // otherwise near misses within the safety distance would be lost.
    const qdvTurnedSpace space = material.Grown(reach + workpiece.GetPrecision());
    constexpr double kCoarseness = 0.05; // as a share of the precision: nails tell no more
    const Turner turner(axis, space, kCoarseness * workpiece.GetPrecision());
    std::vector<Triangle> turned;
    // The ends start swapped so that the pieces set them. With a space from 0 to 100 and pieces
    // from 20 to 30, they become min(100, 20) = 20 and max(0, 30) = 30.
    double first = space.last;
    double last = space.first;
    for (const Triangle& triangle : mesh.GetTriangles())
    {
        Corners corners;
        std::ranges::transform(triangle.corners, corners.begin(),
            [&](const Point& corner) { return Vector(placement.Transform(corner)); });
        turner.Turn(corners,
            [&](const Corners&, const Corners& placed)
            {
                turned.push_back({{Point(placed[0]), Point(placed[1]), Point(placed[2])}, 0});
                for (const Vector& corner : placed)
                {
                    first = std::min(first, corner.x);
                    last = std::max(last, corner.x);
                }
            });
    }
    // No part of the mesh comes near the turning material. The empty result still counts as
    // measured, so it isn't computed again at the next check.
    if (turned.empty())
        return {};
    ClearanceMeter meter(workpiece, reach);
    meter.MeasureInside(mesh, placement);
    // Only the stretch of the stock beside the kept pieces is looked at: pieces from 20 to 30 with
    // a reach of 2 give 18 to 32. The triangles of the stock go through the same `turner`, so that
    // both sides are compared in the half-plane.
    meter.MeasureSurface(axis.GetBoxAroundCylinder(first - reach, last + reach, space.radius),
        cadcam::TriangleTree(std::move(turned)),
        [&](const Corners& triangle, const ClearanceMeter::Measure& measure) { turner.Turn(triangle, measure); });
    return meter.GetAll();
}
} // namespace

qdvMeshCollisionChecker::qdvMeshCollisionChecker(const Registry& registry)
{
    for (const auto& [id, entry] : registry.meshes)
    {
        // `AddMesh` takes its id from here, which gives each mesh back the id under which it was
        // kept.
        m_nextId = id;
        EnableMesh(AddMesh(entry.mesh, entry.safetyDistances, entry.placement), entry.isEnabled);
    }
    // The loop ends one above the highest id. With meshes 2 and 5 that is 6, but a kept `nextId`
    // of 9 wins, so ids of meshes removed earlier aren't given out again.
    m_nextId = std::max(m_nextId, registry.nextId);
}

qdvMeshCollisionChecker::Registry qdvMeshCollisionChecker::GetRegistry() const
{
    // Colours and clearances are left out: a mesh that is brought back is white and has to be
    // measured anew.
    Registry registry{m_nextId};
    for (const auto& [id, mesh] : m_meshes)
        registry.meshes[id] = {mesh.mesh, mesh.safetyDistances, mesh.placement, mesh.isEnabled};
    return registry;
}

// Everything that can be refused is checked before the mesh is stored, so a refused mesh uses up
// no id.
int qdvMeshCollisionChecker::AddMesh(
    const MeshPointer& mesh, const std::vector<float>& safetyDistances, const Frame& placement)
{
    mesh->Validate();
    mesh->GetBoundingBox().CheckInitialized();
    CheckExtent(mesh->GetBoundingBox(), "Collision meshes");
    CheckDistances(safetyDistances);
    // The triangles are built from this copy, so the shown mesh and the measured one stay the same
    // when the host changes its own.
    const auto copy = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(*mesh);
    m_meshes.emplace(
        m_nextId, Mesh{copy, cadcam::TriangleTree(cadcam::GetTriangles(*copy)), safetyDistances, Normalize(placement)});
    return m_nextId++;
}

qdvMeshCollisionChecker::Mesh& qdvMeshCollisionChecker::GetMesh(int id)
{
    const auto found = m_meshes.find(id);
    if (found == m_meshes.end())
        misc::ThrowException(
            ("Cannot access mesh with id " + std::to_string(id) + ", because there was no mesh added with this id!")
                .c_str());
    return found->second;
}

void qdvMeshCollisionChecker::MoveMesh(int id, const Frame& placement)
{
    Mesh& mesh = GetMesh(id);
    const Frame normalized = Normalize(placement);
    // A host may repeat the same placement without causing a new measurement. Normalizing first
    // matters here, since the stored placement is normalized too.
    if (mesh.placement == normalized)
        return;
    mesh.placement = normalized;
    mesh.clearances.reset();
}

void qdvMeshCollisionChecker::SetSafetyDistances(int id, const std::vector<float>& safetyDistances)
{
    Mesh& mesh = GetMesh(id);
    CheckDistances(safetyDistances);
    mesh.safetyDistances = safetyDistances;
    // Clearances reach only as far as the largest distance at the time, so they can't answer for a
    // larger one.
    mesh.clearances.reset();
}

void qdvMeshCollisionChecker::CheckDistances(const std::vector<float>& safetyDistances)
{
    // Asking for `>= 0` also refuses NaN. Zero is allowed, and so is an empty list, with which a
    // mesh is never reported.
    if (!std::ranges::all_of(safetyDistances, [](float distance) { return distance >= 0; }))
        misc::ThrowException("Negative safety distances are not allowed!");
}

void qdvMeshCollisionChecker::EnableAllMeshes(bool enable)
{
    // Clearances may stay, because `OnStockChanged` also visits disabled meshes and so none is
    // outdated when it is enabled again.
    for (auto& [id, mesh] : m_meshes)
        mesh.isEnabled = enable;
}

void qdvMeshCollisionChecker::VisitShownMeshes(const Visitor& visit) const
{
    constexpr qdvColorData kColliding{255, 0, 0, 255};
    const int only = qdDebugSettings::GetDebugOnlyMeshIdx();
    for (const auto& [id, mesh] : m_meshes)
        if (mesh.isEnabled && (only == kAllMeshes || only == id))
            visit(*mesh.mesh, FindViolatedDistance(mesh) ? kColliding : mesh.color, mesh.placement);
}

void qdvMeshCollisionChecker::OnStockChanged(bool onlyRemoved)
{
    // Removal can't bring the stock nearer, so a mesh that had nothing within reach keeps its
    // empty result. One with clearances may be free now and is measured again.
    for (auto& [id, mesh] : m_meshes)
        if (!onlyRemoved || (mesh.clearances && !mesh.clearances->empty()))
            mesh.clearances.reset();
}

/// The setting replaces all distances of a mesh that has any.
float qdvMeshCollisionChecker::GetDistanceInForce(float distance) const
{
    // `kNotSet` is compared before negative values are raised to 0. A setting of 2 turns distances
    // of 0.5 and 5 both into 2.
    const float forAll = m_conditions.distanceForAll;
    return forAll == qdDebugSettings::kNotSet ? distance : std::max(0.0f, forAll);
}

std::vector<Clearance> qdvMeshCollisionChecker::Measure(qdvExtFieldWorkpiece& stock, const Mesh& mesh) const
{
    // Has to come before `std::ranges::max`, which must not be given an empty range.
    if (mesh.safetyDistances.empty())
        return {};
    const float largest = GetDistanceInForce(std::ranges::max(mesh.safetyDistances));
    // A round stock takes no more room when it turns.
    const bool takesMoreRoom = m_conditions.turningAxis && !stock.GetSpindleState().IsStockRotational();
    const auto measure = takesMoreRoom ? MeasureTurnedClearance : MeasureClearance;
    return measure(stock, mesh.triangles, mesh.placement, largest);
}

/// A stock that turns takes other room than one that stands, and a larger distance may reach it.
void qdvMeshCollisionChecker::NoticeConditions(const qdvWorkpiece& workpiece)
{
    const qdvTurningSpindleState& spindle = workpiece.GetSpindleState();
    const Conditions conditions{spindle.IsOn() ? std::optional(spindle.GetTurningAxis()) : std::nullopt,
        qdDebugSettings::GetCollisionMeshSafetyDist()};
    // Stores the new conditions in any case. This must run before measuring, since `Measure` and
    // `GetDistanceInForce` read them from the member.
    if (conditions != std::exchange(m_conditions, conditions))
        OnStockChanged(false);
}

qdvMeshCollisionChecker::Reports qdvMeshCollisionChecker::CheckMeshes(qdvWorkpiece& workpiece, bool reportsChunks)
{
    qdvExtFieldWorkpiece& stock = RequireCheckableStock(workpiece);
    NoticeConditions(stock);
    if (qdDebugSettings::GetDebugCollisionMesh())
        GetDebugGroup().Clear();
    Reports reports;
    for (auto& [id, mesh] : m_meshes)
        if (mesh.isEnabled)
            AddReports(stock, id, mesh, reportsChunks, reports);
    return reports;
}

/// The smallest distance that the stock doesn't keep, as far as it was measured.
std::optional<std::size_t> qdvMeshCollisionChecker::FindViolatedDistance(const Mesh& mesh) const
{
    if (!mesh.clearances || mesh.clearances->empty())
        return std::nullopt;
    const std::vector<float>& safetyDistances = mesh.safetyDistances;
    const float nearest = std::ranges::min(*mesh.clearances, {}, &Clearance::distance).distance;
    std::optional<std::size_t> violated;
    // With distances {5, 1, 2} and a nearest clearance of 1.5, 5 and 2 are violated and index 2 is
    // returned. The mesh's own distances decide which is smallest, because under the setting those
    // in force are all equal; of equal ones the first stays.
    for (std::size_t i = 0; i < safetyDistances.size(); ++i)
        if (nearest <= GetDistanceInForce(safetyDistances[i]) &&
            (!violated || safetyDistances[i] < safetyDistances[*violated]))
            violated = i;
    return violated;
}

void qdvMeshCollisionChecker::AddReports(
    qdvExtFieldWorkpiece& stock, int id, Mesh& mesh, bool reportsChunks, Reports& reports) const
{
    // If measuring throws, the clearances stay unset and the next check tries again.
    if (!mesh.clearances)
        mesh.clearances = Measure(stock, mesh);
    const std::optional<std::size_t> violated = FindViolatedDistance(mesh);
    if (IsDebugged(id))
        ShowCheck(id, mesh, violated.has_value());
    if (!violated)
        return;

    const float distance = GetDistanceInForce(mesh.safetyDistances[*violated]);
    const auto add = [&](const Clearance& clearance, std::int32_t chunkId)
    {
        // The report carries the distance in force, not the measured gap, and the index into the
        // mesh's own list of distances.
        const auto& [x, y, z] = clearance.place;
        reports.push_back({id, distance, static_cast<std::int32_t>(*violated), x, y, z, chunkId});
    };
    if (!reportsChunks)
        return add(std::ranges::min(*mesh.clearances, {}, &Clearance::distance), -1);
    // Chunks are held against the one distance chosen above. With distances 2 and 5 and clearances
    // of 1.5 and 3, only the first is reported, though the second is within 5.
    for (const Clearance& clearance : *mesh.clearances)
        if (clearance.distance <= distance)
            add(clearance, clearance.chunkId);
}

/// For who looks for faults: the mesh as it was checked, and the places of the stock that are nearest to it.
void qdvMeshCollisionChecker::ShowCheck(int id, const Mesh& mesh, bool collides)
{
    constexpr float kPointSize = 10;
    qdvDebugDrawGroup& group = GetDebugGroup();
    for (const cadcam::TriangleTree::Triangle& triangle : mesh.triangles.GetTriangles())
        for (int i = 0; i < 3; ++i)
            group.AddLine(mesh.placement.Transform(triangle.corners[i]),
                mesh.placement.Transform(triangle.corners[(i + 1) % 3]),
                collides ? qdvDebugDrawGroup::kRed : qdvDebugDrawGroup::kGreen);
    // Needs clearances that are set, which `AddReports` sees to before it calls this.
    for (const Clearance& clearance : *mesh.clearances)
        group.AddPoint(clearance.place, kPointSize, qdvDebugDrawGroup::kYellow);
    LogLine() << "CheckMesh meshId: " << id << (collides ? " collides" : " is free");
}

qdvExtFieldWorkpiece& qdvMeshCollisionChecker::RequireCheckableMesh(qdvWorkpiece& workpiece, int id)
{
    qdvExtFieldWorkpiece& stock = RequireCheckableStock(workpiece);
    if (!GetMesh(id).isEnabled)
        misc::ThrowException(("Collision checking for mesh with id " + std::to_string(id) + " is disabled!").c_str());
    return stock;
}

qdvMeshCollisionChecker::Reports qdvMeshCollisionChecker::CheckMesh(qdvWorkpiece& workpiece, int id, bool reportsChunks)
{
    qdvExtFieldWorkpiece& stock = RequireCheckableMesh(workpiece, id);
    // Drops the clearances of the other meshes too when conditions changed; as the conditions are
    // shared, a later check wouldn't notice that those are outdated.
    NoticeConditions(stock);
    Reports reports;
    AddReports(stock, id, GetMesh(id), reportsChunks, reports);
    return reports;
}
} // namespace Verifier
