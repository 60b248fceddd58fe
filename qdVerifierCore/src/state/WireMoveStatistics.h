#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <optional>

namespace cadcam
{
class qdGenericTool;
}

namespace Verifier
{
class qdvToolTrace;

/// What kind of wire moves made the stock: a stock that only a wire cut is drawn and split into chunks differently.
class WireMoveStatistics
{
public:
    using Frame = MATH::Frame<float>;

    /// The stock's precision decides which circles of the wire are too small to see.
    void SetStockGeometry(float precision, const cadcam::qd3dBoundingBox<float>& stockBox);
    void Reset(); ///< forgets the moves, not the stock

    void AddMove(const qdvToolTrace& trace, const cadcam::qdGenericTool& tool);

    bool HasWireMoves() const { return m_wireMoveSeen; }
    bool HasOtherMoves() const { return m_otherMoveSeen; } ///< the statistics end with the first one
    bool HasOnlyWireMoves() const { return m_wireMoveSeen && !m_otherMoveSeen; }
    bool IsWireAlwaysVertical() const { return m_wireAlwaysVertical; }
    bool IsWireStronglyTilted() const { return m_wireStronglyTilted; }
    bool HasSmallCircle() const { return m_smallCircleDetected; }

private:
    void FindSmallCircle(const Frame& start, const Frame& end, float wireDiameter);
    bool ContinuesSmallCircle(const Frame& end, float height, float wireDiameter) const;

    bool m_wireStronglyTilted = false;
    bool m_wireAlwaysVertical = true;
    bool m_otherMoveSeen = false;
    bool m_wireMoveSeen = false;
    bool m_smallCircleDetected = false;
    std::array<std::optional<Frame>, 3> m_lastEnds; ///< newest first
    float m_precision = 0;
    float m_bottomZ = 0;
    float m_topZ = 0;
};
} // namespace Verifier
