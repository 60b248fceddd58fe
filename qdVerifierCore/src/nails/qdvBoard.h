#pragma once

#include "qdVerifierCore/src/nails/NailVolumes.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvIntersectorCache.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierCore/src/nails/qdvNailGroups.h"
#include "qdVerifierCore/src/nails/qdvTurnedReach.h"
#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// What one slice of a board remembers from one move to the next.
struct qdvBoardScratch : qdvIntersectorCache
{
    SI::qdvTurnedReach turnedReach; ///< only used while the stock turns
};

/// All nails of a stock that run along the same axis (X, Y or Z). They stand on a grid over the other two axes.
///
/// A board has its own coordinates: the first axis of the grid, the second one, and the height along the nails above
/// the board's base. They are X, Y and Z in turned order; see `util::ToNewZ`.
class qdvBoard
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using AlignedBox = geom::TAlignedBox3<float>;
    using Vector = cadcam::qdTPoint3d<float>;

    virtual ~qdvBoard() = default;

    std::uint32_t GetDirection() const { return m_direction; } ///< the nails run along X (0), Y (1) or Z (2)
    const Scaling& GetFirstAxis() const { return m_firstAxis; }
    const Scaling& GetSecondAxis() const { return m_secondAxis; }
    float GetBase() const { return m_base; }     ///< coordinate in the stock where the heights are 0
    float GetLength() const { return m_length; } ///< greatest height that material can have
    std::size_t GetNailCount() const { return GetIndex(0, m_secondAxis.count); }
    std::size_t GetIndex(std::int32_t i, std::int32_t j) const
    {
        return static_cast<std::size_t>(m_firstAxis.count) * j + i;
    }
    bool Contains(std::int32_t i, std::int32_t j) const
    {
        return std::min(i, j) >= 0 && i < m_firstAxis.count && j < m_secondAxis.count;
    }

    /// The nails that pass through a box, in the board's coordinates.
    qdvNailRect FindNails(const AlignedBox& box) const;

    /// What callbacks get to know about the board.
    NailDirection GetNailDirection() const { return {m_direction, m_base}; }

    // Convert between the coordinates of the stock and those of the board. A region may become smaller where there
    // can't be material.
    Vector ToBoard(const Vector& place) const;
    AlignedBox ToBoard(const AlignedBox& box) const;
    virtual qdvRegion ToBoard(qdvRegion region) const;
    qdvGeneralLinearToolTrace ToBoard(const qdvGeneralLinearToolTrace& trace) const;
    qdvRevolvedLinearToolTrace ToBoard(const qdvRevolvedLinearToolTrace& trace) const;
    AlignedBox ToStock(const AlignedBox& box) const;
    Vector ToStock(std::int32_t i, std::int32_t j, float height) const; ///< a point on a nail

    /// The points of a nail, in pairs: where material begins and where it ends. Height fields don't store such points,
    /// and create them in `room`.
    using Points = std::span<const qdvSurfaceElement>;
    using Room = std::array<qdvSurfaceElement, 2>;
    virtual Points ReadNail(std::size_t index, Room& room) const = 0;

    /// The point nearest to a height where material begins (`isEntry`) or ends, going up.
    static const qdvSurfaceElement* FindEnd(const Points& nail, float height, bool isEntry);

    /// The same with what pictures show of it.
    struct ShownEnd
    {
        float height;
        Vector normal;
    };
    virtual std::optional<ShownEnd> FindShownEnd(std::size_t index, float height, bool isEntry) const;

    /// The lower end of the interval of material that contains a height; null if there is none.
    static const qdvSurfaceElement* FindMaterial(const Points& nail, float height);

    /// The cut that removed the last material of an empty nail: it has also made the walls beside the nail. Without a
    /// move if that isn't known.
    virtual qdvVertexData GetLastCut(std::size_t index) const = 0;

    /// The cut that made the wall beside a nail at some height. This cut usually ended on the nail at the foot of the
    /// wall, so the data of that point is returned. If the nail has become empty, it is the cut that emptied it. If the
    /// nail has material at this height, it is the upper end of that material.
    qdvVertexData GetCutOfWall(std::size_t index, float height) const;

    /// What made the wall between a nail with material at some height and an empty one: the last cut there, or the tool
    /// that has added the material later. `filled` has the points of the nail with material.
    qdvVertexData FindWallData(const Points& filled, std::size_t empty, float height) const;

    /// The points that all uncut nails share, if there are any. Changing the surface data of these changes it for all
    /// uncut nails.
    virtual std::span<qdvSurfaceElement> GetSharedPoints() { return {}; }
    virtual bool HasUncutNails() const { return false; } ///< that share them

    // Changes of the whole board. Call `MarkChanged` afterwards. `Unite` adds material nail by nail, and returns
    // whether any nail grew.
    virtual void Clear() = 0;
    virtual void FillBox(const AlignedBox& box) = 0; ///< removes all material outside of the box
    virtual bool Unite(std::vector<qdvNail> nails) = 0;

    // Changes of single points, which `ReadNail` has returned. After `PrepareForMarks`, several threads may do this for
    // different nails. `RemoveMaterial` removes the interval that begins at a point; call `MarkChanged` afterwards.
    virtual void SetChunkId(std::size_t index, std::size_t point, std::int32_t id) = 0;
    virtual void SetGougeExcess(std::size_t index, std::size_t point, std::int32_t packed) = 0;
    virtual void RemoveMaterial(std::size_t index, std::size_t entry) = 0;

    /// Applies a change to the surface data of every point.
    virtual void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change) = 0;

    /// What these nails contribute to the volume of the stock. Only regions that were marked as changed are measured
    /// again.
    double GetVolume(const NailVolumes& volumes)
    {
        return m_volume.GetVolume([&](const qdvNailRect& nails) { return MeasureVolume(nails, volumes); });
    }

    virtual qdvNailGroups& GetNailGroups() = 0;
    virtual void RebuildNailGroups() = 0;

    /// Must be called after nails have changed that pass through the box; the heights of the box don't matter.
    virtual void MarkChanged(const AlignedBox& box) = 0;

    // A cut.
    void PrepareForDivisionCount(std::int32_t count) { m_scratch.PrepareForDivisionCount(count); }
    virtual void PrepareForMarks() {} ///< call this before changes of single points
    auto& GetScratch() { return m_scratch; }

    /// Material that is no thicker than this disappears with a cut beside it. The stock sets it; before, it follows
    /// from the board's size.
    float GetNailTolerance() const { return m_nailTolerance; }
    void SetNailTolerance(float tolerance) { m_nailTolerance = tolerance; }

protected:
    qdvBoard(std::uint32_t direction, const char* sliceClass) : m_direction(direction), m_scratch(sliceClass) {}

    void SetGrid(const Scaling& first, const Scaling& second, float base, float length);
    virtual double MeasureVolume(const qdvNailRect& nails, const NailVolumes& volumes) const = 0;
    double GetPlace(const NailVolumes::Nail& nail, float height, const qdvVertexData& data) const
    {
        return nail.GetPlace(static_cast<double>(m_base) + height, data.normal);
    }

    std::uint32_t m_direction;
    Scaling m_firstAxis;
    Scaling m_secondAxis;
    float m_base = 0;
    float m_length = 0;
    float m_nailTolerance = 0;
    qdvVolumeComputation m_volume;
    qdvIntersectionStructures<qdvBoardScratch> m_scratch;
};
} // namespace Verifier
