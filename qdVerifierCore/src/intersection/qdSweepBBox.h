#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <span>
#include <vector>

namespace Verifier
{
namespace qdvCollisionHandling
{
struct SafetyDistances;
}

/// Boxes around what a tool sweeps: nothing outside them is touched.
namespace qdSweepBBox
{
using Box = geom::TAlignedBox3<float>;
using Frame = MATH::Frame<float>;
using Point = cadcam::qdTPoint3d<float>;
using Pieces = std::vector<qdvGeneralLinearToolTrace>;

/// A part of a tool of revolution; the heights are those of its ends above the tool's tip.
struct Cylinder
{
    float radius = 0;
    float bottom = 0;
    float top = 0;
};

/// What the boxes need to know of a tool element: one of the shapes, and the rest empty. It stays the same for all
/// moves of the tool.
struct SweptElement
{
    qdvToolElementType type = qdvToolElementType::Flute;
    Cylinder cylinder;
    float wireDiameter = 0;
    Box box;
};

/// Describes all elements of a tool whose data is precomputed. The list stays good for all moves of the tool.
std::vector<SweptElement> DescribeElements(const qdvTool& tool, const qdvAdditionalToolData& toolData);

/// What the boxes of a move depend on besides the tool.
struct SweepContext
{
    const qdvWorkpiece& workpiece;
    const VerifierUtil::qdvToolBehavior& behavior;
    const qdvCollisionHandling::SafetyDistances& safetyDistances;
    qdvMoveSpindle spindle;
};

/// The boxes of one move; kept from move to move, they save the allocations.
struct SweptBoxes
{
    Box box;                       ///< around all elements
    std::vector<Box> elementBoxes; ///< without the empty ones
    Pieces pieces;                 ///< the straight pieces that stand for the trace
};

/// Of all elements that change the stock, or of all elements. A move without a number gets empty boxes.
void Compute(SweptBoxes& result, const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    std::span<const SweptElement> elements, const SweepContext& context, bool includeInactiveElements);

/// Of one element, grown by the tolerance of the pieces and by the safety distance where that is checked.
Box ComputeForToolElement(
    const Pieces& pieces, float tolerance, const SweptElement& element, const SweepContext& context);

/// Of an element that goes along the pieces. Wires have no ends, so their box depends on the stock.
Box ComputeElementSweep(const Pieces& pieces, const SweptElement& element, const Box& stockBox);

/// Of an element on a spindle that turns about its own axis, given by a point and a direction in the stock.
Box ComputeEccentricElementSweep(const Pieces& pieces, const SweptElement& element, const Box& stockBox,
    const Point& spindlePosition, const Point& spindleDirection);

/// Of a cylinder whose tool tip goes straight; exact when the axis keeps its direction. The axes have length 1.
Box ComputeCylinderSweep(
    const Point& startTip, const Point& endTip, const Point& startAxis, const Point& endAxis, const Cylinder& cylinder);

/// Of a box that goes straight from one frame to the other.
Box ComputeBoxSweep(const Frame& start, const Frame& end, const Box& box);

/// Of a wire without ends, as far as it can reach the stock.
Box ComputeWireSweep(const Pieces& pieces, float diameter, const Box& stockBox);

/// Of a box that turns about an axis through the origin.
Box ComputeTurnedBox(const Box& box, VerifierUtil::TurningRotaryAxis axis);

/// Placed by the frame.
Pieces TransformPieces(const Pieces& pieces, const Frame& frame);
Box TransformBoxByFrame(const Frame& frame, const Box& box);
} // namespace qdSweepBBox
} // namespace Verifier
