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

    /// All that the questions below are answered from.
    struct Flags
    {
        bool stronglyTilted = false;
        bool alwaysVertical = true;
        bool otherMoveSeen = false;
        bool wireMoveSeen = false;
        bool smallCircleDetected = false;
    };

    /// The stock's precision decides which circles of the wire are too small to see.
    void SetStockGeometry(float precision, const cadcam::qd3dBoundingBox<float>& stockBox);
    void Reset(); ///< forgets the moves, not the stock

    void AddMove(const qdvToolTrace& trace, const cadcam::qdGenericTool& tool);

    const Flags& GetFlags() const { return m_flags; }
    void SetFlags(const Flags& flags) { m_flags = flags; }

    bool HasWireMoves() const { return m_flags.wireMoveSeen; }
    bool HasOtherMoves() const { return m_flags.otherMoveSeen; } ///< the statistics end with the first one
    bool HasOnlyWireMoves() const { return m_flags.wireMoveSeen && !m_flags.otherMoveSeen; }
    bool IsWireAlwaysVertical() const { return m_flags.alwaysVertical; }
    bool IsWireStronglyTilted() const { return m_flags.stronglyTilted; }
    bool HasSmallCircle() const { return m_flags.smallCircleDetected; }

private:
    void FindSmallCircle(const Frame& start, const Frame& end, float wireDiameter);
    bool ContinuesSmallCircle(const Frame& end, float height, float wireDiameter) const;

    Flags m_flags;
    std::array<std::optional<Frame>, 3> m_lastEnds; ///< newest first
    float m_precision = 0;
    float m_bottomZ = 0;
    float m_topZ = 0;
};
} // namespace Verifier
