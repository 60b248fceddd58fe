#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <optional>

namespace Verifier
{
/// What kind of wire moves made the stock. The engine only keeps it for saved files.
class WireMoveStatistics
{
public:
    using Frame = MATH::Frame<float>;

    struct Flags
    {
        bool stronglyTilted = false;
        bool alwaysVertical = true;
        bool otherMoveSeen = false; ///< the statistics end with the first one
        bool wireMoveSeen = false;
        bool smallCircleDetected = false;
    };

    /// The stock's precision decides which circles of the wire are too small to see.
    void SetStockGeometry(float precision, const cadcam::qd3dBoundingBox<float>& stockBox);
    void Reset(); ///< forgets the moves, not the stock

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
