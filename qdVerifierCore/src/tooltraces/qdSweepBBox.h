#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierGeom/TBox3.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <vector>

namespace VerifierUtil
{
struct qdvToolBehavior;
struct qdvToolElementBehavior;
} // namespace VerifierUtil

namespace Verifier
{
class qdvAdditionalToolData;
class qdvTool;
class qdvToolElement;
class qdvWorkpiece;
struct qdvAdditionalMoveParameters;

namespace qdvCollisionHandling
{
struct SafetyDistances;
}

/// Boxes around what a tool sweeps: no material outside them is touched.
namespace qdSweepBBox
{
using Box = cadcam::qd3dBoundingBox<float>;
using OrientedBox = geom::TBox3<float>;
using Frame = MATH::Frame<float>;
using Point = cadcam::qdTPoint3d<float>;
using Pieces = std::vector<qdvGeneralLinearToolTrace>;

/// What the boxes of a move depend on besides the tool.
struct MoveContext
{
    const qdvAdditionalToolData& toolData;
    const qdvWorkpiece& workpiece;
    bool isTurning;
    VerifierUtil::TurningRotaryAxis turningAxis;
};

/// The boxes of one move; kept from move to move, it saves the allocations.
struct SweptBoxes
{
    Box box;                       ///< around all elements
    std::vector<Box> elementBoxes; ///< without the empty ones
    Pieces pieces;                 ///< the straight pieces that stand for the trace
};

/// Of all elements that change the stock, or of all elements. A move without a number gets empty boxes.
void Compute(SweptBoxes& result, const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    const qdvTool& tool, const MoveContext& context, const qdvCollisionHandling::SafetyDistances& safetyDistances,
    bool includeInactiveElements, bool debugDump = false);

/// Of one element, grown by the tolerance of the pieces and by the safety distance where the behavior checks it.
Box ComputeForToolElement(const Pieces& pieces, float tolerance, const qdvToolElement& element,
    const VerifierUtil::qdvToolElementBehavior& elementBehavior, const VerifierUtil::qdvToolBehavior& behavior,
    float safetyDistance, const MoveContext& context);
Box ComputeForToolElementAndTrace(const qdvToolTrace& trace, const qdvToolElement& element,
    const VerifierUtil::qdvToolElementBehavior& elementBehavior, const VerifierUtil::qdvToolBehavior& behavior,
    float safetyDistance, const MoveContext& context);

/// The two boxes of one element, the second turned to fit closer where it can.
struct ElementBoxes
{
    Box box;
    OrientedBox orientedBox;
};
ElementBoxes ComputeWithOrientedBox(const qdvToolTrace& trace, const qdvToolElement& element,
    const VerifierUtil::qdvToolElementBehavior& elementBehavior, float safetyDistance, const MoveContext& context,
    Pieces& pieces);

/// Of the element's own box, placed along the pieces. Throws when the element has no precomputed data.
Box ComputeUsingToolElementBBox(
    const Pieces& pieces, const qdvToolElement& element, const qdvAdditionalToolData& toolData);

/// Of a cylinder, given by the centre of its base and its axis of length 1 at both ends of the move.
Box ComputeCylinderSweep(const Point& startBase, const Point& endBase, const Point& startAxis, const Point& endAxis,
    float radius, float height);
OrientedBox ComputeCylinderSweepOrientedBox(const Point& startBase, const Point& endBase, const Point& startAxis,
    const Point& endAxis, float radius, float height);

/// Of a box that goes straight from one frame to the other.
Box ComputeBoxSweep(const Frame& start, const Frame& end, const Box& box);

Wm5::Box3<float> ComputeOrientedBoxAtFrame(const Frame& frame, const Box& box);

/// Throws for an empty box.
Wm5::Box3<float> ComputeOrientedBoxSweep(const qdvGeneralLinearToolTrace& piece, const Box& box);

/// The pieces, placed by the frame.
Pieces TransformPieces(const Pieces& pieces, const Frame& frame);
Box TransformBoxByFrame(const Frame& frame, const Box& box);
Box BoxOfFourPoints(float distance, const Point& a, const Point& b, const Point& c, const Point& d);
} // namespace qdSweepBBox
} // namespace Verifier
