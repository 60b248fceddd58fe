#pragma once

#include "qdVerifierCore/SolidIntersection/src/WaitingVolume.h"
#include "qdVerifierCore/SolidIntersection/src/classic/RevolvedShapes.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <vector>

namespace Verifier
{
/// Lowers the nails of a height field to what an upright convex part leaves on straight moves: exactly, and each nail
/// once.
///
/// Over every nail the part passes lowest at one place of its way. When that lies inside a move, the move's sweep
/// lowers the nail; when it lies at a joint of two moves, the part is set down there. So the end of a move waits until
/// it is known how the way goes on; it is set down when the next move starts elsewhere, or with `Flush`.
template <class Shape>
class qdvSolidIntersector final : public qdvSolidIntersectorInterface
{
public:
    using Vector = cadcam::qdTPoint3d<float>;

    /// The part's lowest point lies `heightAboveTip` above the tip of the tool, whose way the segments tell.
    qdvSolidIntersector(qdvHeightField2d& field, const qdvSolidIntersectorStaticOptions& options, const Shape& shape,
        float heightAboveTip);
    ~qdvSolidIntersector() override; ///< tells the log what the part has done, if settings ask for it

    qdvSolidIntersectionResult Intersect(const qdvRevolvedLinearToolTrace& segment,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    bool Flush() override;

private:
    /// A straight way, with the shape that is set to its slope.
    struct Move
    {
        Move(const Vector& start, const Vector& end, const Shape& shape);

        /// Along the horizontal way from a point on it, and beside it to the left.
        float Along(float x, float y) const { return x * directionX + y * directionY; }
        float Beside(float x, float y) const { return y * directionX - x * directionY; }

        /// Whether a point, given from the start or the end, has its lowest passage before the start or behind the end,
        /// or inside the move by no more than the overlap.
        bool LeavesToStart(float x, float y, float overlap) const;
        bool LeavesToEnd(float x, float y, float overlap) const;
        float GetLead(float along, float beside) const;

        Vector start;
        Vector end;
        float length; ///< horizontal
        float directionX = 0;
        float directionY = 0;
        float slope = 0;
        Shape shape;
    };

    class NailWriter;

    void Sweep(const Move& move, NailWriter& writer);

    /// Sets the part down where the moves before and after it, of which one may be missing, leave nails to it.
    void SetDown(const Vector& position, const Move* before, const Move* after, NailWriter& writer) const;
    bool FinishEnd();
    bool MeetsMaterialAtEnd(); ///< of the way whose end waits

    /// How far moves and their ends reach into each other, so that rounding leaves no nail between them.
    float GetOverlap() const;

    qdvHeightField2d& m_field;
    Shape m_shape;
    float m_heightAboveTip;
    Move m_last; ///< the way up to now ends with it
    qdvMoveConstantVertexData m_lastStamp;
    SI::WaitingVolume m_waitingVolume;
    bool m_isEndPending = false;
    bool m_isEndCut = false;                ///< and nobody else has changed the nails since then
    std::vector<SI::qdvContact> m_contacts; ///< of the grid's columns, for ways along Y

    struct Statistics
    {
        std::int32_t flushes = 0;
        std::int64_t testedNails = 0;
        std::int64_t loweredNails = 0;
    };
    Statistics m_statistics;
};

/// Upright mills whose parts are balls, cylinders, rounded corners and cones.
using qdvSolidBallIntersector = qdvSolidIntersector<SI::qdvBallShape>;
using qdvSolidCylinderIntersector = qdvSolidIntersector<SI::qdvDiscShape>;
using qdvSolidTorusIntersector = qdvSolidIntersector<SI::qdvCornerShape>;
using qdvSolidConeIntersector = qdvSolidIntersector<SI::qdvConeShape>;

extern template class qdvSolidIntersector<SI::qdvBallShape>;
extern template class qdvSolidIntersector<SI::qdvDiscShape>;
extern template class qdvSolidIntersector<SI::qdvCornerShape>;
extern template class qdvSolidIntersector<SI::qdvConeShape>;
} // namespace Verifier
