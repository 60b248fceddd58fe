#pragma once

#include "qdVerifierCore/src/simulation/qdvListSurfaceIntersectionStructures.h"
#include "qdVerifierCore/src/simulation/qdvNailCallbackCaller.h"
#include "qdVerifierCore/src/workpiece/qdvSurfaceElement.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Verifier
{
struct qdvNailSetParameters;

/// A board of nails that all run along one axis of the stock, over a grid of the other two. A nail holds any number of
/// intervals of material, so there may be overhangs and cavities.
///
/// Everything on a board is told in its own frame: the grid's first axis, its second one, and the height along the
/// nails, which counts from the board's base. X, Y and Z follow each other in it, whatever the nails' direction.
///
/// Nails that nothing has cut yet are shared: an empty one and a full one. A nail gets its own points when something is
/// about to change it. Threads may work on different nails.
class qdvListSurface
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    /// The nails run along X (0), Y (1) or Z (2).
    explicit qdvListSurface(std::uint32_t direction);

    /// Lays a grid of empty nails. Throws when it can't be built and leaves a board without nails then.
    void Initialize(const Scaling& first, const Scaling& second, float base, float length);

    std::uint32_t GetDirection() const { return m_direction; }
    const Scaling& GetFirstAxis() const { return m_firstAxis; }
    const Scaling& GetSecondAxis() const { return m_secondAxis; }
    float GetBase() const { return m_base; }     ///< where the heights count from
    float GetLength() const { return m_length; } ///< of the board's space along the nails

    /// For the callbacks of a cut.
    NailDirection GetNailDirection() const { return {m_direction, m_base}; }

    std::size_t GetNailCount() const { return m_nails.size(); }
    std::size_t GetIndex(std::int32_t i, std::int32_t j) const
    {
        return static_cast<std::size_t>(m_firstAxis.count) * j + i;
    }

    /// The nail as it is, perhaps one that many share.
    const qdvNail& GetNail(std::size_t index) const { return *m_nails[index]; }
    const qdvNail& GetNail(std::int32_t i, std::int32_t j) const { return GetNail(GetIndex(i, j)); }

    /// Gives the nail points of its own, if it has none yet.
    qdvNail& GetNailForChange(std::size_t index);

    // Changes of the nail (i, j) by a cut, as in `NailOps`. They name the nail to the callbacks of the parameters, and
    // leave shared nails alone when there is nothing to change. All return whether there is.
    bool Subtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
        qdvVertexData& highData, qdvNailSetParameters& parameters);
    bool ReportSubtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
        qdvVertexData& highData, qdvNailSetParameters& parameters);
    bool Add(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
        qdvNailSetParameters& parameters);

    /// How near a cut may end to a point to take it with it.
    float GetNailTolerance() const;

    /// The intersectors at work on this board.
    qdvListSurfaceIntersectionStructures& GetIntersectionStructures() { return m_intersectionStructures; }

private:
    std::uint32_t m_direction;
    Scaling m_firstAxis;
    Scaling m_secondAxis;
    float m_base = 0;
    float m_length = 0;
    std::vector<qdvNail*> m_nails;
    qdvListSurfaceIntersectionStructures m_intersectionStructures;
};
} // namespace Verifier
