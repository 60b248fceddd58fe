/*
 * Holds a stock as nails on boards, either the one of direction 2 alone or those of all three
 * directions. The grid must be initialized before the boards are filled; each filling clears a
 * board and unites it with new nails. A restore point spans the boards, the spindle state and the
 * number of the last wire slit, so these are stored, restored and removed together. MakeEmpty and
 * Clone build a second stock on the nail axes of a given one.
 */
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/ThrowIfStopped.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedNails.h"
#include "qdVerifierCore/src/workpiece/CreateRevolvedRegion.h"
#include "qdVerifierCore/src/workpiece/ExtFieldAxes.h"
#include "qdVerifierCore/src/workpiece/HealNails.h"
#include "qdVerifierCore/src/workpiece/OffsetMeshNails.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"

#include <algorithm>

namespace Verifier
{
namespace
{
// Each row is a task of its own and writes only the nails of that row, so the tasks need no lock.
// Nails that the solid doesn't meet stay empty. Each interval adds two points, the low one first.
std::vector<qdvNail> MakeNails(
    const SI::qdvRevolvedNails& solid, const qdvListSurface& surface, qdKinetraVerifierProgressHandler* progressHandler)
{
    std::vector<qdvNail> nails(surface.GetNailCount());
    const auto rows = solid.GetRows();
    // Both row limits are included: rows 5 to 8 are 4 tasks.
    misc::ParallelFor(rows.last - rows.first + 1,
        [&](std::int32_t row)
        {
            ThrowIfStopped(progressHandler);
            const std::int32_t j = rows.first + row;
            SI::qdvRevolvedNails::Row found{j, solid.GetColumns(j)};
            solid.Find(found, SI::qdvRevolvedNails::Sought::All);
            for (const auto& [i, low, high, lowNormal, highNormal] : found.intervals)
            {
                qdvNail& nail = nails[surface.GetIndex(i, j)];
                nail.insert(nail.end(), {MakeInitialPoint(low, lowNormal), MakeInitialPoint(high, highNormal)});
            }
        });
    return nails;
}
} // namespace

qdvExtFieldWorkpiece::qdvExtFieldWorkpiece()
    : qdvWorkpiece("qdvExtFieldWorkpiece", true),
      m_surfaces{qdvListSurface(0), qdvListSurface(1), qdvListSurface(2)},
      m_wireCuts(std::make_unique<WireCuts>())
{
    Set3Ortho(false);
}

// Defined here, where WireCuts is a complete type and can be deleted.
qdvExtFieldWorkpiece::~qdvExtFieldWorkpiece() = default;

// All three boards exist from the constructor on; this only chooses which of them m_boards lists.
// Choose before the grid is initialized, as MakeEmpty does.
void qdvExtFieldWorkpiece::Set3Ortho(bool threeDirections)
{
    m_boards = {&m_surfaces[2]};
    if (threeDirections)
        m_boards = {&m_surfaces[0], &m_surfaces[1], &m_surfaces[2]};
}

qdvListSurface& qdvExtFieldWorkpiece::GetSurface(std::uint32_t direction)
{
    misc::Require(direction < m_surfaces.size(), "Verifier::qdvExtFieldWorkpiece::GetSurface: Unknown nail direction!");
    return m_surfaces[direction];
}

void qdvExtFieldWorkpiece::InitializeSaveWorld(const Box& world, float precision, bool snapToBorder, const Box& stock)
{
    InitializeWorldFromScaling(MakeExtFieldAxes(world, precision, snapToBorder, stock), world, precision);
}

void qdvExtFieldWorkpiece::InitializeWorldFromScaling(
    const std::array<Scaling, 3>& lines, const Box& workspace, float precision)
{
    // Also z needs 2 nails when only upright ones are in use. The check comes before the old grid
    // is forgotten.
    misc::Require(std::ranges::min(lines, {}, &Scaling::count).count >= 2,
        "qdvExtFieldWorkpiece::InitializeWorldFromScaling: Cannot initialize world with a less "
        "than 2 nails per dimension!");

    const auto axes = StandAside(lines);
    const auto& [x, y, z] = axes;
    const Box gridBox{{x.start, y.start, z.start}, {x.start + x.length, y.start + y.length, z.start + z.length}};
    ForgetGrid();
    for (qdvListSurface& surface : GetSurfaces())
    {
        const std::uint32_t direction = surface.GetDirection();
        const Scaling& nails = axes[direction];
        const float base = HasLevelNails() ? nails.GetCoordinate(0) : nails.start; // the boards' nails cross each other
        // The axes go round: direction 0 lies across axes 1 and 2, direction 1 across 2 and 0,
        // direction 2 across 0 and 1. Whoever converts between board and stock must keep this
        // order.
        surface.Initialize(axes[(direction + 1) % 3], axes[(direction + 2) % 3], base, nails.length);
    }
    // An invalid workspace is replaced by the box of the grid. Without level nails, the z axis is
    // passed on as an empty scaling.
    InitializeBase(
        {x, y, HasLevelNails() ? z : Scaling()}, gridBox, workspace.IsValid() ? workspace : gridBox, precision);

    LogLine() << "5x-Model Nails      : (" << x.count << ", " << y.count << ", " << z.count
              << "), Memory: " << GetMemorySize() / (1 << 20) << " MB";
    LogLine() << "5x-Model Precisions : (" << x.spacing << ", " << y.spacing << ", " << z.spacing
              << "), given: " << precision;
    LogLine() << "5x-Model Size       : [" << x.length << "," << y.length << "," << z.length << "], Position: ["
              << x.start << "," << y.start << "," << z.start << "]";
}

misc::qdAutoPointer<qdvExtFieldWorkpiece> qdvExtFieldWorkpiece::MakeEmpty(const qdvWorkpiece& stock)
{
    const auto empty = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    // Comes first, because the initialization depends on whether there are level nails.
    empty->Set3Ortho(stock.HasLevelNails());
    empty->InitializeWorldFromScaling(stock.GetNailAxes(), stock.GetWorkspace(), stock.GetRequestedPrecision());
    empty->SetInitialGeometryPointer(stock.GetInitialGeometryPointer());
    return empty;
}

misc::qdAutoPointer<qdvExtFieldWorkpiece> qdvExtFieldWorkpiece::Clone() const
{
    const auto clone = MakeEmpty(*this);
    clone->CopyDefinition(*this);
    clone->m_wholePrecision = m_wholePrecision;
    *clone->m_wireCuts = *m_wireCuts;
    // Boards are matched by direction, not by their place in the list: a single board comes first
    // there but has index 2 in m_surfaces.
    for (qdvListSurface& surface : clone->GetSurfaces())
        surface.CopyNails(m_surfaces[surface.GetDirection()]);
    // Comes last, when the new nails are in place.
    clone->InvalidateEverything();
    return clone;
}

void qdvExtFieldWorkpiece::Fill(const VerifierUtil::qdvInitStockGeometry& geometry)
{
    qdvWorkpiece::Fill(geometry);
    // Clips after the filling, whatever the geometry was, so that material beyond a valid
    // workspace is cut off.
    ClipToWorkspace();
}

std::size_t qdvExtFieldWorkpiece::Heal(const Box& region)
{
    return HealNails(*this, region);
}

void qdvExtFieldWorkpiece::FillRevolved(const VerifierUtil::qdvInitStockRevolved& stock)
{
    // One region serves all boards; only the nails that are sent through it differ.
    const SI::qdvRevolvedRegion region = CreateRevolvedRegion(stock.GetProfile());
    const auto axis = static_cast<VerifierUtil::TurningRotaryAxis>(stock.GetAxis());
    for (qdvListSurface& surface : GetSurfaces())
    {
        // Unite adds to what is there, so the old material has to go first.
        surface.Clear();
        surface.Unite(MakeNails(SI::qdvRevolvedNails(region, axis, surface), surface, GetProgressHandler()));
    }
}

void qdvExtFieldWorkpiece::FillOffsetMesh(const cadcam::qdTFractedMesh<float>& mesh)
{
    for (qdvListSurface& surface : GetSurfaces())
    {
        surface.Clear();
        surface.Unite(FindOffsetMaterial(mesh, surface, m_progressHandler));
    }
}

void qdvExtFieldWorkpiece::ClipToWorkspace()
{
    // An invalid workspace sets no limit. A valid one is converted for each board, as the boards
    // have their own coordinates.
    if (!GetWorkspace().IsValid())
        return;
    for (qdvListSurface& surface : GetSurfaces())
        surface.ClipToBox(surface.ToBoard(GetWorkspace()));
}

// Counts all three boards, also those that aren't in use.
std::uint64_t qdvExtFieldWorkpiece::GetMemorySize() const
{
    std::uint64_t bytes = 0;
    for (const qdvListSurface& surface : m_surfaces)
        bytes += surface.GetMemorySize();
    return bytes;
}

std::uint64_t qdvExtFieldWorkpiece::GetMemoryEstimate(float precision, const Box& box) const
{
    const Point size = box.GetSize();
    const double x = EstimateNailCount(size.x, precision);
    const double y = EstimateNailCount(size.y, precision);
    // Upright nails number x * y, level ones y * z and z * x. For 100, 100 and 50 nails per axis
    // that is 10000 + 200 * 50 = 20000. The sum is kept as double, where large counts don't
    // overflow.
    const double nails = x * y + (HasLevelNails() ? (x + y) * EstimateNailCount(size.z, precision) : 0);

    constexpr double kBytesPerNail = 4 * sizeof(qdvSurfaceElement); // four points, once a cut has divided its material
    return ToByteCount(nails * kBytesPerNail);
}

void qdvExtFieldWorkpiece::CreateRestorePoint(std::int64_t time)
try
{
    for (qdvListSurface& surface : GetSurfaces())
        surface.CreateRestorePoint(time);
    // Comes after the boards, so an entry exists only if all of them have created the point.
    m_restorePoints[time] = {m_spindleState, m_wireCuts->GetState()};
}
catch (...)
{
    RemoveRestorePoint(time); // some boards may have created it already
    throw;
}

// One board without the point is enough for a no, since Restore goes through all of them.
bool qdvExtFieldWorkpiece::HasRestorePoint(std::int64_t time) const
{
    return std::ranges::all_of(
        GetSurfaces(), [time](const qdvListSurface& surface) { return surface.GetRestore().HasRestorePoint(time); });
}

bool qdvExtFieldWorkpiece::HasChangesSinceRestorePoint() const
{
    return std::ranges::any_of(GetSurfaces(),
        [](const qdvListSurface& surface) { return surface.GetRestore().HasChangesSinceRestorePoint(); });
}

// The boards go back first and report in their own coordinates what has changed; the union in
// stock coordinates is then marked as changed. Wire cuts and spindle state follow.
void qdvExtFieldWorkpiece::Restore(std::int64_t time)
{
    Box changed;
    // All boards have the same restore points, so if one throws it is the first.
    for (qdvListSurface& surface : GetSurfaces())
        if (const Box box = surface.Restore(time); box.IsValid())
            changed.Extend(surface.ToStock(box));
    if (changed.IsValid())
        MarkChangedInBox(changed.Grown(GetPrecision())); // includes the nails around the box

    const auto point = m_restorePoints.find(time);
    // State 0 stands for no slits, so without an entry for this time all wire cuts are forgotten.
    const std::uint64_t wireCuts = point == m_restorePoints.end() ? 0 : point->second.wireCuts;
    // Must be compared before GoTo, which changes the state.
    if (m_wireCuts->GetState() != wireCuts)
        SetPieceMemory({}); // it may know pieces that only wires have parted
    m_wireCuts->GoTo(wireCuts);
    if (point != m_restorePoints.end())
        m_spindleState = point->second.spindleState;
    else
    {
        m_spindleState.ResetLastChangeWasTurning();
        // Without a stored state it is worked out anew from the stock, so the boards must have
        // been restored by now.
        m_spindleState.UpdateIsRotational(*this);
    }
}

// CreateRestorePoint also calls this after a failure, when some boards may not have the point yet.
void qdvExtFieldWorkpiece::RemoveRestorePoint(std::int64_t time)
{
    for (qdvListSurface& surface : GetSurfaces())
        surface.GetRestore().RemoveRestorePoint(time);
    m_restorePoints.erase(time);
}

// The slits themselves stay, since they still describe the present stock.
void qdvExtFieldWorkpiece::RemoveAllRestorePoints()
{
    for (qdvListSurface& surface : GetSurfaces())
        surface.GetRestore().RemoveAllRestorePoints();
    m_restorePoints.clear();
}

// For callers that need an extended field: they get a valid reference, or an exception with their
// own text.
qdvExtFieldWorkpiece& RequireExtended(qdvWorkpiece& stock, const char* error)
{
    if (qdvExtFieldWorkpiece* const extended = stock.FindExtended())
        return *extended;
    misc::ThrowException(error);
}
} // namespace Verifier
