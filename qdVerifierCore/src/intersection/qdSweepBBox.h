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

/// Computes boxes around what a tool sweeps. Nothing outside is changed by the move.
namespace qdSweepBBox
{
using Box = geom::TAlignedBox3<float>;
using Frame = MATH::Frame<float>;
using Point = cadcam::qdTPoint3d<float>;
using Pieces = std::vector<qdvGeneralLinearToolTrace>;

/// A cylinder around a part of a revolved tool. Heights are measured from the tool's tip.
struct Cylinder
{
    float radius = 0;
    float bottom = 0;
    float top = 0;
};

/// The shape of a tool element, as needed for its box. Only one of the shapes is set.
struct SweptElement
{
    qdvToolElementType type = qdvToolElementType::Flute;
    Cylinder cylinder;
    float wireDiameter = 0;
    Box box;
};

/// Describes all elements of a tool. The result can be used for all moves of the tool.
std::vector<SweptElement> DescribeElements(const qdvTool& tool, const qdvAdditionalToolData& toolData);

/// What else the boxes of a move depend on.
struct SweepContext
{
    const qdvWorkpiece& workpiece;
    const VerifierUtil::qdvToolBehavior& behavior;
    const qdvCollisionHandling::SafetyDistances& safetyDistances;
    qdvMoveSpindle spindle;
    float reach = 0; ///< of the tool from its tip
};

/// The boxes of one move. Use the same object for all moves to save allocations.
struct SweptBoxes
{
    Box box;                       ///< around all elements
    std::vector<Box> elementBoxes; ///< boxes of the elements, without empty ones
    Pieces pieces;                 ///< straight pieces that replace the trace
};

/// Computes the boxes of all elements that cut, add material or are checked, or of all elements. Boxes are empty for a
/// move without a number.
void Compute(SweptBoxes& result, const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters,
    std::span<const SweptElement> elements, const SweepContext& context, bool includeInactiveElements);

/// The box of one element, enlarged by the tolerance of the pieces, and by the safety distance if that is checked.
Box ComputeForToolElement(
    const Pieces& pieces, float tolerance, const SweptElement& element, const SweepContext& context);

/// The box that an element sweeps on its way along the pieces. For endless wires it also depends on the stock.
Box ComputeElementSweep(const Pieces& pieces, const SweptElement& element, const Box& stockBox);

/// The box of an element that turns about an axis in the stock, given by a point and a direction.
Box ComputeEccentricElementSweep(const Pieces& pieces, const SweptElement& element, const Box& stockBox,
    const Point& spindlePosition, const Point& spindleDirection);

/// The box of a cylinder while the tool's tip moves straight. It is exact if the axis keeps its direction. The axes
/// must have the length 1.
Box ComputeCylinderSweep(
    const Point& startTip, const Point& endTip, const Point& startAxis, const Point& endAxis, const Cylinder& cylinder);

/// The box around a box that moves from one frame to another.
Box ComputeBoxSweep(const Frame& start, const Frame& end, const Box& box);

/// The box of an endless wire, as far as it can touch the stock.
Box ComputeWireSweep(const Pieces& pieces, float diameter, const Box& stockBox);

/// The box around a box that turns about an axis through the origin.
Box ComputeTurnedBox(const Box& box, VerifierUtil::TurningRotaryAxis axis);

/// Transforms pieces from the coordinates of the frame.
Pieces TransformPieces(const Pieces& pieces, const Frame& frame);
Box TransformBoxByFrame(const Frame& frame, const Box& box);
} // namespace qdSweepBBox
} // namespace Verifier
