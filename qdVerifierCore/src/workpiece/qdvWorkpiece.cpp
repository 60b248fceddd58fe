/*
 * Sets up a stock and answers questions about its size, its tolerances and the data at its nail
 * points. `Initialize` works out the box, lets the derived class create the grid, and then
 * `FillWith` puts in the material and measures the initial volume. The nail tolerance depends on
 * both the grid and the initial geometry, so it is passed on to the boards again when either is
 * set. Functions that rewrite the data of all points also drop the stored results that refer to
 * it.
 */
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include "foundation/Require.h"
#include "foundation/ThrowIfStopped.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/ExtFieldAxes.h"
#include "qdVerifierCore/src/workpiece/HealNails.h"
#include "qdVerifierCore/src/workpiece/ShowAdditiveBox.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Box = qdvWorkpiece::Box;
using Point = qdvWorkpiece::Point;

float GetLargest(const Point& p)
{
    return std::max({p.x, p.y, p.z});
}

float GetLargestMagnitude(const Point& p)
{
    return std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)});
}

bool IsDegenerate(const Box& box)
{
    const Point extents = box.GetSize();
    return extents.x == 0 || extents.y == 0 || extents.z == 0;
}

/// The part of the box within the workspace. On an axis where they don't overlap, it is the gap between them.
Box ClipToWorkspace(const Box& box, const Box& workspace)
{
    // `Between` puts crossed limits in order: 0 to 10 against a workspace from 20 to 30 gives 10
    // to 20.
    return Box::Between(Maximum(box.min, workspace.min), Minimum(box.max, workspace.max));
}

/// Widens the box along its shortest axis until a grid can be built for it.
Box Thicken(const Box& box)
{
    constexpr int kAttempts = 10;
    constexpr float kShare = 0.001f;

    Point minimum = box.min;
    Point maximum = box.max;
    // Each pass widens the axis that is the shortest by then, so several thin axes can take turns.
    // A side moves by a thousandth of its own coordinate: 100 to 100 becomes 99.9 to 100.1, while
    // a side at 0 stays. A box that is a single point is left as it is.
    for (int attempt = 0; attempt < kAttempts; ++attempt)
    {
        const Point extents = maximum - minimum;
        if (GetLargest(extents) == 0 || !IsTooThin(extents))
            break;
        const float smallest = std::min({extents.x, extents.y, extents.z});
        float Point::*const axis = smallest == extents.x ? &Point::x : smallest == extents.y ? &Point::y : &Point::z;
        minimum.*axis -= std::abs(minimum.*axis) * kShare;
        maximum.*axis += std::abs(maximum.*axis) * kShare;
    }
    return {minimum, maximum};
}
} // namespace

std::int32_t NailCount(float length, float precision)
{
    constexpr std::int32_t kMost = std::numeric_limits<std::int32_t>::max();
    // For a length of 10 and a precision of 3 this is 3 + 1 = 4.
    const float count = std::floor(length / precision) + 1;
    // Both conditions are negated so that NaN fails, too. As a float the limit is 2^31, so any
    // count below it fits into 32 bits.
    if (!(precision > 0) || !(count < static_cast<float>(kMost)))
        throw misc::qdException(0, L"Impossible to create: " + misc::ToString(count, 0) +
                                       L" nails. Please reduce precision.\nMaximum number of nails: " +
                                       misc::ToString(kMost));
    return std::max(2, static_cast<std::int32_t>(count));
}

double EstimateNailCount(float length, float precision)
{
    // Calculated in double and without a limit, so that a grid too large to build still gets a
    // number. A length of 10 and a precision of 3 give 5, one more than `NailCount`.
    return std::trunc(std::max(0.0, static_cast<double>(length) / precision)) + 2;
}

std::uint64_t ToByteCount(double bytes)
{
    constexpr double kMost = 1e19;
    // 1e19 is less than 2^64, so the conversion can't overflow. As the limit is the first
    // argument, NaN gives the limit as well.
    return static_cast<std::uint64_t>(std::min(kMost, bytes));
}

qdvWorkpiece::qdvWorkpiece(const std::string& model, bool canTurn)
    : m_spindleState(canTurn), m_model(model), m_bounds("Verifier::" + model)
{
    m_bounds.Rebuild();
}

qdvWorkpiece::~qdvWorkpiece() = default;

VerifierUtil::WorkpieceRepresentations qdvWorkpiece::GetRepresentation() const
{
    if (!IsExtendedModel())
        return VerifierUtil::QDV_FM_FIELD;
    return HasLevelNails() ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_EXTFIELD;
}

const qdvBoard& qdvWorkpiece::GetSteepestBoard(const Point& normal) const
{
    // Only the size of the normal's components counts, not their sign. There is always a board
    // along Z, so the list isn't empty; in a tie the first board wins.
    return **std::ranges::max_element(GetBoards(), {},
        [&](const qdvBoard* board) { return std::abs(normal[static_cast<int>(board->GetDirection())]); });
}

void qdvWorkpiece::Initialize(const VerifierUtil::qdvInitStockGeometry& geometry, float tolerance, const Box& workspace,
    float precision, const Box& additiveBox)
{
    Box world = geometry.GetBoundingBox();
    if (additiveBox.IsValid() && !IsDegenerate(additiveBox))
    {
        const float underside = world.min.z;
        world.Extend(additiveBox);
        if (!IsExtendedModel()) // a height field has material from its base on, which must be the stock's underside
            world.min.z = underside;
    }
    // Clipping may leave a box too flat for a grid, so it is thickened afterwards.
    if (workspace.IsValid())
        world = Thicken(ClipToWorkspace(world, workspace));

    // The grid must exist before the filling, which throws without one.
    InitializeSaveWorld(world, precision, qdDebugSettings::GetSnapToBorder(), geometry.GetBoundingBox());
    FillWith(geometry.Clone(), tolerance);
    if (additiveBox.IsValid())
    {
        ShowAdditiveBox("additive initial bbs", additiveBox, L"Additive workspace");
        ShowAdditiveBox("additive initial bbs", m_workspace, L"Zorvex workspace");
    }
}

void qdvWorkpiece::InitializePart(const qdvWorkpiece& whole, const Box& box, float precision)
{
    const Box world = whole.m_workspace.IsValid() ? ClipToWorkspace(box, whole.m_workspace) : box;
    InitializeSaveWorld(
        Thicken(world), precision, qdDebugSettings::GetSnapToBorder(), whole.GetInitialGeometry().GetBoundingBox());
    FillWith(whole.m_initialGeometry, whole.m_epsilon);
}

MemoryVerdict qdvWorkpiece::CheckMemory(float precision, const Box& box, const Box& workspace) const
{
    constexpr std::uint32_t kMostInUse = 85;
    if (!box.IsValid())
        cadcam::ThrowUninitializedBoundingBox();
    // The same clipping as in `Initialize`, so that space outside the workspace isn't counted.
    const Box space = workspace.IsValid() ? ClipToWorkspace(box, workspace) : box;
    const std::uint64_t bytes = GetMemoryEstimate(precision, space);
    LogLine() << "Workpiece needs " << bytes / 1024 << " kbytes of mem.";
    return CheckMemoryStatus(bytes, kMostInUse);
}

std::array<qdvWorkpiece::Scaling, 3> qdvWorkpiece::StandAside(std::array<Scaling, 3> axes)
{
    // Different for each axis, and no simple ratio between them.
    constexpr std::array kAsides{1.4e-3f, 3.7e-3f, 2.3e-3f};
    for (int axis = 0; axis < 3; ++axis)
        axes[axis].aside = kAsides[axis];
    return axes;
}

void qdvWorkpiece::InitializeBase(
    const std::array<Scaling, 3>& axes, const Box& gridBox, const Box& workspace, float requestedPrecision)
{
    m_axes = axes;
    m_precision = 0;
    // An axis without nails must not determine the precision.
    for (const Scaling& axis : axes)
        if (axis.count > 0)
            m_precision = std::max(m_precision, axis.spacing);
    m_requestedPrecision = requestedPrecision;
    m_workspace = workspace;
    m_stockBox = gridBox;
    // `GetSpace` reads the workspace and the stock box, so both must be set by now.
    m_nailVolumes = {axes, GetSpace()};
    m_size = gridBox.GetSize();
    m_initialMaterialVolume = 0;
    m_cutSinceFlush = {};
    // From here on `GetScaling` answers, which the nail tolerance below needs. `ResetEpsilon`
    // relies on `m_size` in the same way, and the boards must already be in the list to receive
    // the tolerance.
    m_isInitialized = true;
    ResetEpsilon(0);
    PassNailToleranceOn();
    RebuildNailGroups();
}

void qdvWorkpiece::LeaveOutMargins()
{
    const Box stock = m_initialGeometry->GetBoundingBox();
    Box space = GetSpace();
    for (int i = 0; i < (HasLevelNails() ? 3 : 2); ++i)
    {
        const auto hasNails = [&](float from, float to)
        {
            const auto [first, last] = SI::FindLines(m_axes[i], {from, to});
            return first <= last;
        };
        // With grid lines at 0 and 5, a space from -3 and a stock from -1, no line lies between
        // the two, so the space begins at -1. With another line at -2 it would stay at -3, because
        // a nail stands there. Taking the larger value means that the space can only shrink.
        if (!hasNails(space.min[i], stock.min[i]))
            space.min[i] = std::max(space.min[i], stock.min[i]);
        if (!hasNails(stock.max[i], space.max[i]))
            space.max[i] = std::min(space.max[i], stock.max[i]);
    }
    m_nailVolumes = {m_axes, space};
    // Keeps `GetSpace` in line with the narrowed volumes. A workspace that isn't set stays so.
    if (!HasLevelNails() && m_workspace.IsValid())
        m_workspace = space;
}

void qdvWorkpiece::SetInitialGeometryPointer(GeometryPointer geometry)
{
    m_initialGeometry = std::move(geometry);
    // Without a grid the geometry is only kept; the tolerance and the margins can't be worked out
    // yet.
    if (!m_isInitialized)
        return;
    PassNailToleranceOn();
    if (m_initialGeometry)
        LeaveOutMargins();
}

void qdvWorkpiece::PassNailToleranceOn()
{
    for (qdvBoard* const board : m_boards)
        board->SetNailTolerance(GetNailTolerance());
}

void qdvWorkpiece::CopyDefinition(const qdvWorkpiece& source)
{
    SetInitialGeometryPointer(source.m_initialGeometry);
    m_initialMaterialVolume = source.m_initialMaterialVolume;
    // Assigned directly, so unlike with `UpdateEpsilon` the value can also become smaller.
    m_epsilon = source.m_epsilon;
    m_progressHandler = source.m_progressHandler;
    m_spindleState = source.m_spindleState;
    m_filling = source.m_filling;
}

const std::array<qdvWorkpiece::Scaling, 3>& qdvWorkpiece::GetScaling() const
{
    misc::Require(m_isInitialized, "Can't return field-scaling for non-initialized workpiece!");
    return m_axes;
}

std::array<qdvWorkpiece::Scaling, 3> qdvWorkpiece::GetNailAxes() const
{
    // The upright board is the last one in the list, and its own two axes are X and Y.
    const qdvBoard& upright = *m_boards.back();
    const Scaling ends{2, upright.GetLength(), upright.GetLength(), upright.GetBase()};
    return {upright.GetFirstAxis(), upright.GetSecondAxis(), HasLevelNails() ? m_boards[0]->GetSecondAxis() : ends};
}

void qdvWorkpiece::Restore(std::int64_t)
{
    misc::ThrowException("There are no restore-points were created.");
}

float qdvWorkpiece::GetMinNailDistance() const
{
    // Starts with the greatest distance, which the axes that have nails can only lower.
    float distance = m_precision;
    for (const Scaling& axis : m_axes)
        if (axis.count > 0)
            distance = std::min(distance, axis.spacing);
    return distance;
}

void qdvWorkpiece::FillWith(const GeometryPointer& geometry, float tolerance)
{
    if (!m_isInitialized)
        misc::ThrowException(("Cannot add volume to non-initialized " + m_model + "!").c_str());
    SetInitialGeometryPointer(geometry);
    UpdateEpsilon(tolerance);
    Fill(*geometry);
    // For a height field `FindExtended` gives null, so healing is skipped there even if it is
    // asked for.
    if (qdvExtFieldWorkpiece* const extended = m_filling.isHealed ? FindExtended() : nullptr)
        HealNails(*extended, kEverywhere, m_progressHandler);
    NoteUncut();
    // If the host has stopped the work, the exception leaves before the initial volume is stored.
    ThrowIfStopped(m_progressHandler);
    // What is stored about the nails dates from before the filling.
    InvalidateEverything();
    m_initialMaterialVolume = GetMaterialVolume();
}

float qdvWorkpiece::GetMaterialVolume()
{
    double sum = 0;
    for (qdvBoard* const board : m_boards)
        sum += board->GetVolume(m_nailVolumes);
    // A negative sum counts as no material.
    return static_cast<float>(std::max(sum, 0.0));
}

/// Deviations as large as the nails' length count as unknown.
std::pair<float, float> qdvWorkpiece::GetDeviationExtent() const
{
    float smallest = std::numeric_limits<float>::max();
    float largest = std::numeric_limits<float>::lowest();
    qdvBoard::Room room;
    for (const qdvBoard* const board : m_boards)
        for (std::size_t nail = 0; nail < board->GetNailCount(); ++nail)
            for (const auto& [height, data] : board->ReadNail(nail, room))
                if (data.HasDeviation() && data.GetDeviation() < board->GetLength()) // false for NaN, too
                {
                    smallest = std::min(smallest, data.GetDeviation());
                    largest = std::max(largest, data.GetDeviation());
                }
    // If no deviation is known, the start values remain, with the smallest above the largest, and
    // the result is 0 to 0.
    return smallest <= largest ? std::pair(smallest, largest) : std::pair(0.0f, 0.0f);
}

// Passes on only the data of the points, not their heights. It drops no stored results, so each
// caller resets those that its change makes invalid.
void qdvWorkpiece::ChangeAllPoints(const std::function<void(qdvVertexData&)>& change)
{
    for (qdvBoard* const board : m_boards)
        board->ChangeAllPoints(change);
}

void qdvWorkpiece::ResetNailData()
{
    ChangeAllPoints(
        [](qdvVertexData& data)
        {
            // `SetMove` stores a negative move as 0, so these points belong to no move now.
            data.moveWord = 0;
            data.chunkId = qdvVertexData::kNone;
            data.gougeExcess = qdvVertexData::kNone;
            // Keeps the lowest flag and clears all others.
            data.flags &= 1;
        });
    // No nail has a move any longer, so the present shape takes the place of the uncut stock.
    NoteUncut();
    m_measuredDeviations = {};
    m_pieceMemory.reset();
}

void qdvWorkpiece::ForgetMoves(std::int32_t first)
{
    ChangeAllPoints(
        [first](qdvVertexData& data)
        {
            // With `first` = 100, a point cut by move 99 keeps its number, and one cut by move 100
            // gets `kLastMove`. Uncut points have a negative move, so they stay uncut even with
            // `first` = 0.
            if (data.GetMove() >= first)
                data.SetMove(qdvVertexData::kLastMove);
        });
    m_measuredDeviations = {}; // lists of gouges have the old numbers
}

void qdvWorkpiece::ForgetChunks(const std::set<std::int32_t>& ids)
{
    ChangeAllPoints(
        [&ids](qdvVertexData& data)
        {
            if (ids.contains(data.chunkId))
                data.chunkId = qdvVertexData::kNone;
        });
    // As before the first search for pieces, so the next one can't build on the old ids.
    m_pieceMemory.reset();
}

void qdvWorkpiece::ResetGougeExcess()
{
    ChangeAllPoints([](qdvVertexData& data) { data.gougeExcess = qdvVertexData::kNone; });
    // Measurement 0 stands for none, as no point has a deviation now.
    m_measuredDeviations = {};
}

void qdvWorkpiece::RestoreInitialState(GeometryPointer geometry, float materialVolume, float epsilon)
{
    SetInitialGeometryPointer(std::move(geometry));
    // The volume and the epsilon are taken as saved. The loaded nails may already be cut, so
    // measuring them would give the present volume, and `UpdateEpsilon` could only raise the
    // value.
    m_initialMaterialVolume = materialVolume;
    m_epsilon = epsilon;
    InvalidateEverything();
}

std::optional<float> qdvWorkpiece::FindInitialSide(int axis, float from, float to) const
{
    if (!HasInitialGeometry())
        return std::nullopt;
    const auto& box = m_initialGeometry->GetBoundingBox();
    // A line that goes up can leave only through the upper side, one that goes down only through
    // the lower. From 2 to 12 with the upper side at 10, the share is (10 - 2) / (12 - 2) = 0.8.
    // Equal coordinates divide by 0, and the resulting infinity or NaN fails the test below, so
    // nothing is returned.
    const float share = ((to > from ? box.GetMaximum() : box.GetMinimum())[axis] - from) / (to - from);
    return share >= 0 && share <= 1 ? std::optional(share) : std::nullopt;
}

const VerifierUtil::qdvInitStockGeometry& qdvWorkpiece::GetInitialGeometry() const
{
    misc::Require(m_initialGeometry, "Cannot return initial geometry! Workpiece was not initialized yet!");
    return *m_initialGeometry;
}

bool qdvWorkpiece::HadFlatTop() const
{
    const auto* const cylinder = dynamic_cast<const VerifierUtil::qdvInitStockCylinder*>(m_initialGeometry.Get());
    // The axis is compared exactly, so a cylinder that is tilted even slightly doesn't count.
    return dynamic_cast<const VerifierUtil::qdvInitStockCube*>(m_initialGeometry.Get()) ||
           (cylinder && std::abs(cylinder->GetAxis().z) == 1);
}

void qdvWorkpiece::ResetEpsilon(float requested)
{
    // `UpdateEpsilon` never lowers the value, so it has to start from 0 here.
    m_epsilon = 0;
    UpdateEpsilon(requested);
}

void qdvWorkpiece::UpdateEpsilon(float requested)
{
    const float setting = qdDebugSettings::GetInitialStockTolerance();
    const float wanted = setting == qdDebugSettings::kNotSet ? requested : setting;
    const float largest = std::max(0.0f, GetLargest(m_size));
    // A value of `kNotSet` or more means that nobody has asked for one, which gives a thousandth
    // of the longest side. Otherwise a millionth of it is the least: for a side of 200, a request
    // of 0.0001 becomes 0.0002, and no request gives 0.2.
    const float epsilon = wanted < qdDebugSettings::kNotSet ? std::max(1e-6f * largest, wanted) : 0.001f * largest;
    m_epsilon = std::max(m_epsilon, epsilon);
}

float qdvWorkpiece::GetRelativeEpsilon(float factor) const
{
    float largest = 0;
    for (const Scaling& axis : GetScaling())
        largest = std::max({largest, std::abs(axis.start), std::abs(axis.start + axis.length)});
    return factor * largest;
}

float qdvWorkpiece::GetRelativeEpsilonOfInitialGeometry(float factor) const
{
    // Without a geometry the whole grid is used instead.
    if (!m_initialGeometry)
        return GetRelativeEpsilon(factor);
    const Box box = m_initialGeometry->GetBoundingBox();
    return factor * std::max(GetLargestMagnitude(box.min), GetLargestMagnitude(box.max));
}

float qdvWorkpiece::GetMaxExtent() const
{
    if (m_initialGeometry)
        return GetLargest(m_initialGeometry->GetBoundingBox().GetSize());
    // Without a geometry the longest axis of the grid counts, and without a grid this throws.
    const auto axes = GetScaling();
    return std::ranges::max(axes, {}, &Scaling::length).length;
}

// Needs a grid, because `GetRelativeEpsilon` reads its axes and throws if there are none.
float qdvWorkpiece::GetNailTolerance() const
{
    const float largest = std::min(GetRelativeEpsilon(1), GetRelativeEpsilonOfInitialGeometry(1)); // of a part, its own
    return NailOps::GetTolerance(largest, m_precision);
}
} // namespace Verifier
