#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <optional>

namespace Verifier
{
/// Describes how endless wires have moved while they cut the stock. The engine only needs it to save it in files.
class WireMoveStatistics
{
public:
    using Frame = MATH::Frame<float>;

    struct Flags
    {
        bool stronglyTilted = false;
        bool alwaysVertical = true;
        bool otherMoveSeen = false; ///< a move without a wire; all moves after it are ignored
        bool wireMoveSeen = false;
        bool smallCircleDetected = false;
    };

    /// The precision decides which circles of the wire are too small for the stock to show them.
    void SetStockGeometry(float precision, const cadcam::qd3dBoundingBox<float>& stockBox);
    void Reset(); ///< deletes the statistics, but keeps the geometry of the stock

    void AddMove(const qdvToolTrace& trace, const qdvTool& tool);

    const Flags& GetFlags() const { return m_flags; }
    void SetFlags(const Flags& flags) { m_flags = flags; }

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
