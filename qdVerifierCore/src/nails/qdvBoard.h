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
#include <span>
#include <vector>

namespace Verifier
{
/// What one slice of a board carries from move to move.
struct qdvBoardScratch : qdvIntersectorCache
{
    SI::qdvTurnedReach turnedReach; ///< where the stock turns
};

/// The nails of a stock that run along one of its axes, over a grid of the other two, and what is known of them.
///
/// Everything on a board is told in its own frame: the grid's first axis, its second one, and the height along the
/// nails, which counts from the board's base. X, Y and Z follow each other in it, whatever the nails' direction; see
/// `util::ToNewZ`.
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
    float GetBase() const { return m_base; }     ///< where the heights count from
    float GetLength() const { return m_length; } ///< of the board's space along the nails
    std::size_t GetNailCount() const { return GetIndex(0, m_secondAxis.count); }
    std::size_t GetIndex(std::int32_t i, std::int32_t j) const
    {
        return static_cast<std::size_t>(m_firstAxis.count) * j + i;
    }
    bool Contains(std::int32_t i, std::int32_t j) const
    {
        return std::min(i, j) >= 0 && i < m_firstAxis.count && j < m_secondAxis.count;
    }

    /// Those that pass a box of the board.
    qdvNailRect FindNails(const AlignedBox& box) const;

    /// For the callbacks of a cut.
    NailDirection GetNailDirection() const { return {m_direction, m_base}; }

    // Between the coordinates of the stock and the board's frame. A region may lose what can't have material.
    Vector ToBoard(const Vector& place) const;
    AlignedBox ToBoard(const AlignedBox& box) const;
    virtual qdvRegion ToBoard(qdvRegion region) const;
    qdvGeneralLinearToolTrace ToBoard(const qdvGeneralLinearToolTrace& trace) const;
    qdvRevolvedLinearToolTrace ToBoard(const qdvRevolvedLinearToolTrace& trace) const;
    AlignedBox ToStock(const AlignedBox& box) const;
    Vector ToStock(std::int32_t i, std::int32_t j, float height) const; ///< a place on a nail

    /// The points of a nail, in pairs where material begins and ends. Boards that don't keep them make them in the
    /// room.
    using Points = std::span<const qdvSurfaceElement>;
    using Room = std::array<qdvSurfaceElement, 2>;
    virtual Points ReadNail(std::size_t index, Room& room) const = 0;

    /// The point nearest to a height where material begins, seen in the direction of the nail, or ends.
    static const qdvSurfaceElement* FindEnd(const Points& nail, float height, bool isEntry);

    /// Where the material begins that the nail has at a height.
    static const qdvSurfaceElement* FindMaterial(const Points& nail, float height);

    /// What took the last material of an empty nail, for walls beside it; without a move if that isn't known.
    virtual qdvVertexData GetLastCut(std::size_t index) const = 0;

    /// What made the wall beside a nail at a height: it has left its data at the foot of the wall, unless the nail has
    /// got empty. Of a wall that the nail doesn't know, since it has material there, the end above tells.
    qdvVertexData GetCutOfWall(std::size_t index, float height) const;

    /// Those that uncut nails have in common. What is known of their surface may be changed for all these nails at
    /// once.
    virtual std::span<qdvSurfaceElement> GetSharedPoints() { return {}; }

    // Changes of the whole board, to be marked afterwards. Nails are united one by one; tells whether any grew.
    virtual void Clear() = 0;
    virtual void FillBox(const AlignedBox& box) = 0; ///< and empties the rest
    virtual bool Unite(std::vector<qdvNail> nails) = 0;

    // After `PrepareForMarks` threads may do this for different nails. The points are those that were read; material is
    // taken away from the one with which it begins, and to be marked afterwards.
    virtual void SetChunkId(std::size_t index, std::size_t point, std::int32_t id) = 0;
    virtual void SetGougeExcess(std::size_t index, std::size_t point, std::int32_t packed) = 0;
    virtual void RemoveMaterial(std::size_t index, std::size_t entry) = 0;

    /// Applies a change to what is known of the surface at every point.
    virtual void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change) = 0;

    /// What these nails add to the volume of the stock; only what was marked is measured again.
    double GetVolume(const NailVolumes& volumes)
    {
        return m_volume.GetVolume([&](const qdvNailRect& nails) { return MeasureVolume(nails, volumes); });
    }

    /// Throws when the board is divided otherwise.
    virtual qdvNailGroups& GetNailGroups(const qdvFieldInterleaving& slice) = 0;
    virtual void RebuildNailGroups() = 0;

    /// To be called after nails under the box have changed; its heights don't count. The groups of the whole grid, or
    /// of the slices, can be left as they are.
    virtual void MarkChanged(const AlignedBox& box, bool wholeGrid = true, bool slices = true) = 0;

    // A cut.
    virtual void PrepareForDivisionCount(std::int32_t count) { m_scratch.PrepareForDivisionCount(count); }
    virtual void PrepareForMarks() {} ///< before anything marks nails
    auto& GetScratch() { return m_scratch; }

    /// How near a cut may end to a point to take it with it. The stock says so, or else the board's own room.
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
