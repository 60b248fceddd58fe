/*
 * Tells cheaply whether an element can touch the stock while a thread is cut, by testing a simple
 * ring instead of the true sweep. The corners of the element's box at both ends of the stretch are
 * brought into coordinates of the spindle axis, where x runs along it. From them follow a range
 * along the axis and a smallest distance from it. The ring between that distance and the outside
 * of the stock is then tested against the boards until one is hit. True only means that contact is
 * possible.
 */
#include "qdVerifierCore/src/intersection/MayMeetThread.h"

#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"
#include "qdVerifierCore/src/intersection/LinearSegment.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Box = geom::TAlignedBox3<float>;
using Vector = qdvSpindleAxis::Vector;

/// The corners of the element's box at both ends of the stretch, in coordinates of the turning axis. The element itself
/// moves straight in the machine, so it stays within the convex hull of these.
std::vector<Vector> FindCorners(const qdvThreadToolTrace::Data& thread, const qdvSpindleAxis& axis,
    const qdvInterpolationInterval& stretch, const Parameters& parameters)
{
    const auto surface = parameters.toolElement->GetClosedSurface(parameters.offset, GetScrewTolerance(parameters));
    std::array<cadcam::qdTPoint3d<float>, 8> corners;
    const Box box = surface->box;
    box.GetCorners(corners, geom::CornerOrder::FirstAxisFastest);
    std::vector<Vector> seen;
    for (const float time : {stretch.GetStart(), stretch.GetEnd()})
    {
        // The rotation of the start serves both ends, which holds only because the caller has
        // ruled out a change of orientation. Only the position is interpolated.
        Frame frame = thread.machineStart;
        frame.position += (thread.machineEnd.position - frame.position) * time;
        for (const auto& corner : corners)
            seen.push_back(axis.ToSpindle(Vector(frame.position + frame.rotation.Rotate(corner))));
    }
    return seen;
}
} // namespace

bool MayMeetThread(const qdvToolTrace& trace, const qdvInterpolationInterval& stretch, const Parameters& parameters)
{
    const auto* const thread = dynamic_cast<const qdvThreadToolTrace*>(&trace);
    // The corners bound the movement only if the orientation stays the same. Otherwise the
    // cautious answer is given.
    if (!thread || thread->GetData().machineStart.rotation != thread->GetData().machineEnd.rotation)
        return true;
    const qdvSpindleAxis axis(thread->GetData().spindleAxis);
    const std::vector<Vector> corners = FindCorners(thread->GetData(), axis, stretch, parameters);
    const auto [first, last] = std::ranges::minmax(corners, {}, &Vector::x);
    // The sum of the corners without their x points from the axis towards the middle of the
    // element.
    Vector outwards{0, 0, 0};
    for (const Vector& corner : corners)
        outwards += Vector{0, corner.y, corner.z};
    outwards = cadcam::Normalized(outwards);
    double nearest = 3e38;
    // All corners lie beyond a plane at this distance, and so does their hull. Corners with y from
    // 10 to 14 and z from -3 to 3 give 10, although the nearest corner is 10.4 away.
    for (const Vector& corner : corners)
        nearest = std::min(nearest, Dot(corner, outwards));

    qdvExtFieldWorkpiece& stock = *parameters.workpiece->FindExtended();
    const double margin = stock.GetPrecision() / 10;
    const double farthest = FindSpaceAround(axis, stock.GetStockBox()).radius + margin;
    nearest -= margin;
    // At zero or less the element may reach the axis, so contact can't be ruled out. From
    // `farthest` on it stays outside the stock all the way round.
    if (nearest <= 0 || nearest >= farthest)
        return nearest <= 0;
    SI::qdvRevolvedRegion around;
    // A rectangle of position along the axis and distance from it, which becomes a ring when
    // revolved.
    around.Add(cadcam::qd2dRegion{{{first.x - margin, nearest}, {last.x + margin, nearest}, {last.x + margin, farthest},
        {first.x - margin, farthest}}});
    // Works on a copy that reports to no callbacks and ignores earlier cuts. The first hit is
    // enough for an answer.
    Parameters look = parameters;
    look.collisionCheck = false;
    look.callbacks = &kNoCallbacks;
    look.earlierCuts = nullptr;
    look.stopAtFirstHit = true;
    return std::ranges::any_of(stock.GetSurfaces(),
        [&](qdvListSurface& board)
        {
            const IntersectorCallContext context =
                MakeContext(stretch, look, board, board.ToBoard(stock.GetStockBox()));
            return SI::CutRevolvedRegion(around, thread->GetData().spindleAxis, board, look.moveInfo, context);
        });
}
} // namespace Verifier::qdvMoveIntersection
