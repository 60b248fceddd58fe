/*
 * Finds out whether a place lies where a tool has truly been on an earlier arc. An index of arcs
 * and of moves that add material grows on demand, up to the move that a query asks for, and is
 * shared by all queries on the same workpiece. A query first looks for the latest addition near
 * the place, then collects later arcs whose boxes overlap it, and at last tests against finely
 * divided copies of these arcs, which are cached. One mutex guards the index and the cache.
 */
#include "qdVerifierCore/src/intersection/FilmsOfArcs.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Box = PassedArcs::Box;

bool IsArc(const qdvToolTrace& trace)
{
    return VisitToolTrace(
        trace, [](const qdvHelixToolTrace&) { return true; }, [](const qdvToolTrace&) { return false; });
}

bool TurnAlike(const qdvMoveSpindle& a, const qdvMoveSpindle& b)
{
    // In milling the mode alone decides. In the other modes the whole spindle data must agree.
    return a.mode == b.mode && (a.mode == qdvMoveMode::Milling || a == b);
}

/// A core drill has only been around the core, and its sweep would hide what hits that.
bool LeavesCore(const qdvToolElementId& element, const VerifierUtil::qdvToolElementBehavior& behavior,
    const qdvAdditionalToolData& data)
{
    return behavior.SimulateHoles && data.HasToolElementProfileData(element) &&
           data.GetToolElementProfileData(element).HasHole();
}

/// The elements of a tool that remove all material where they go, or those that add some.
std::vector<const qdvToolElement*> FindElements(const qdvListedMove& move, const qdvAdditionalToolData& data, bool adds)
{
    std::vector<const qdvToolElement*> elements;
    for (const qdvToolElement& element : move.tool.GetElements())
        if (const auto& part = GetToolElementBehavior(move.behavior, element.GetType());
            !data.IsEmpty(element.GetId()) &&
            (adds ? part.AddMaterial : part.RemovesMaterial && !LeavesCore(element.GetId(), part, data)))
            elements.push_back(&element);
    return elements;
}
} // namespace

std::vector<std::uint64_t> PassedArcs::Find(const qdvSimulationList& list, std::uint64_t first, std::uint64_t next,
    const qdvWorkpiece& stock, const Box& place, const qdvMoveSpindle& spindle)
{
    const std::lock_guard lock(m_mutex);
    // Must come before new moves are appended, or they would follow passages of moves that are
    // gone.
    ForgetChangedMoves(list);
    for (; m_next < next; ++m_next)
    {
        Append(list, m_next, stock);
        m_last = &list.GetMoveList().GetMoveUnsafe(m_next);
    }
    std::vector<std::uint64_t> found;
    // Goes backwards and skips a whole group if its box misses the place: with i = 70 the group is
    // 2, and i becomes 64, so passage 63 is looked at next.
    for (std::size_t i = m_passages.size(); i > 0;)
    {
        const std::size_t group = (i - 1) / kGroup;
        if (!m_groups[group].Overlaps(place))
        {
            i = group * kGroup;
            continue;
        }
        const Passage& passage = m_passages[--i];
        // An earlier call may have asked for a later move, so the index can hold passages from
        // `next` onwards.
        if (passage.index >= next || !passage.space.Overlaps(place))
            continue;
        // Indices fall from here on, so nothing older can count. Material added here also ends the
        // search, whatever the spindle was, because it covers what older arcs have left.
        if (passage.index < first || passage.isFilled)
            break;
        if (TurnAlike(passage.spindle, spindle))
            found.push_back(passage.index);
    }
    return found;
}

PassedArcs::Cuts PassedArcs::GetCuts(std::uint64_t arc, const std::function<Cuts()>& make)
{
    constexpr std::size_t kMost = 256;
    const std::lock_guard lock(m_mutex);
    // `make` runs under the lock, so other threads wait for the result instead of computing it
    // again. It must not call this object, as the mutex isn't recursive.
    if (const auto known = m_cuts.find(arc); known != m_cuts.end())
        return known->second;
    // Drops everything at once when full. Callers that still hold cuts keep them alive through
    // their shared pointers.
    if (m_cuts.size() == kMost)
        m_cuts.clear();
    return m_cuts.emplace(arc, make()).first->second;
}

/// After the host has gone back, other moves may have come in place of those that it took back.
void PassedArcs::ForgetChangedMoves(const qdvSimulationList& list)
{
    const qdvMoveList& moves = list.GetMoveList();
    // Comparing addresses is enough: the index holds a reference to each move it compares, so a
    // new move can't get the address of an old one.
    const auto isThere = [&](std::uint64_t index, const boost::intrusive_ptr<qdvToolMove>& move)
    { return moves.FindMove(static_cast<std::int64_t>(index)) == move.get(); };
    if (m_next == 0 || isThere(m_next - 1, m_last))
        return;
    // Cuts are stored by move index, which may now stand for another move.
    m_cuts.clear();
    while (!m_passages.empty() && !isThere(m_passages.back().index, m_passages.back().move))
        m_passages.pop_back();
    // Rounds up, so 33 passages keep 2 groups. The last box may still include removed passages,
    // which costs time but misses nothing.
    m_groups.resize((m_passages.size() + kGroup - 1) / kGroup);
    // Resumes right after the last passage that is left. Moves after it that gave no passage are
    // looked at again.
    m_next = m_passages.empty() ? 0 : m_passages.back().index + 1;
    m_last = m_passages.empty() ? nullptr : m_passages.back().move;
}

void PassedArcs::Append(const qdvSimulationList& list, std::uint64_t index, const qdvWorkpiece& stock)
{
    const qdvListedMove move = list.GetMove(index);
    const qdvAdditionalMoveParameters& options = move.move.GetParameters();
    const qdvAdditionalToolData& data = list.GetAdditionalToolData();
    const bool adds = !FindElements(move, data, true).empty();
    const bool isWire = data.GetWireDiameter(move.tool.GetIndex()) > 0;
    // A move that adds material is kept whatever its path, since it ends the search in `Find`.
    // Others count only if they are arcs at feed rate with an element that removes material, and
    // not a wire.
    if (!adds && (options.isRapid || isWire || !IsArc(move.move.GetTrace()) || FindElements(move, data, false).empty()))
        return;
    const auto spindle =
        FindMoveSpindle(move.move.GetTrace(), options, move.tool, move.behavior, stock, move.parameters.rotaryAxis, {});
    std::vector<qdvGeneralLinearToolTrace> pieces;
    const float deviation = ToolTraceUtil::ConvertToGeneralLinearToolTrace(
        move.move.GetTrace(), pieces, stock, data.GetToolData(move.tool.GetIndex()).reach);
    Box space;
    for (const qdSweepBBox::SweptElement& element : qdSweepBBox::DescribeElements(move.tool, data))
        if (const auto& part = GetToolElementBehavior(move.behavior, element.type);
            part.RemovesMaterial || part.AddMaterial)
            space.Extend(qdSweepBBox::ComputeElementSweep(pieces, element, stock.GetStockBox()));
    if (!space.IsValid())
        return;
    // The box was made from straight pieces, so it needs room for the deviation of the true arc
    // from them.
    space = space.Grown(2 * deviation);
    // If the spindle isn't a milling one, the box of the path alone doesn't tell where the stock
    // was cut. Turning spreads it around the stock axis, and the remaining modes take the whole
    // stock.
    if (spindle.mode == qdvMoveMode::Turning)
        space = qdSweepBBox::ComputeTurnedBox(space, spindle.stockAxis);
    else if (spindle.mode != qdvMoveMode::Milling)
        space = stock.GetStockBox();
    // Has to be tested before the passage is added: number 32, counted from 0, opens the second
    // group.
    if (m_passages.size() % kGroup == 0)
        m_groups.emplace_back();
    m_groups.back().Extend(space);
    m_passages.push_back({&list.GetMoveList().GetMoveUnsafe(index), index, space, spindle, adds});
}

FilmsOfArcs::FilmsOfArcs(const qdvSimulationList& list, std::uint64_t next, const qdvWorkpiece& stock)
    : m_list(list), m_next(next), m_stock(stock), m_additions(list.GetEventList().FindAdditions(next))
{
}

float FilmsOfArcs::GetThickest(const qdvWorkpiece& stock)
{
    constexpr float kWithRounding = 1.5f; // programs are rounded
    return kWithRounding * ToolTraceUtil::GetArcTolerance(stock);
}

std::vector<std::uint64_t> FilmsOfArcs::Find(const Box& place, const qdvMoveSpindle& spindle) const
{
    std::uint64_t first = 0;
    // The last entry that comes within the precision of the place wins. Without one, the search
    // goes back to move 0.
    for (const auto& [nextMove, space] : m_additions)
        if (space.Overlaps(place.Grown(m_stock.GetPrecision())))
            first = nextMove;
    return FindCommonStructures(m_stock)->passedArcs.Find(m_list, first, m_next, m_stock, place, spindle);
}

FilmsOfArcs::Arc FilmsOfArcs::Follow(std::uint64_t index, float deviation) const
{
    const qdvListedMove move = m_list.GetMove(index);
    const qdvAdditionalToolData& data = m_list.GetAdditionalToolData();
    Arc arc{FindElements(move, data, false), {}};
    ToolTraceUtil::DivideArc(
        move.move.GetTrace(), deviation, arc.way.segments, data.GetToolData(move.tool.GetIndex()).reach);
    return arc;
}

PassedArcs::Cuts FilmsOfArcs::MakeCuts(std::uint64_t index) const
{
    constexpr float kFiner = 10;  // than the pieces that were cut
    constexpr double kSame = 0.3; // of a film: so much the tool may be off its true way, as programs are rounded
    const float film = ToolTraceUtil::GetArcTolerance(m_stock);
    auto [elements, way] = Follow(index, film / kFiner);
    // Read now, because the way is moved from in the call below.
    const std::size_t count = way.segments.size();
    // There is a first element: `Find` returns no move that adds material, and `Append` drops
    // other moves without a removing element. The reference is to the element itself, so it
    // outlasts the move of the vector.
    const qdvToolElement& first = *elements.front();
    auto cuts = std::make_shared<const SI::EarlierCuts>(first, 0.f,
        SI::EarlierCuts::Cutters{std::move(elements), false, kSame * film}, std::move(way), count,
        m_list.GetAdditionalToolData(), film, film);
    cuts->Prepare();
    return cuts;
}

bool FilmsOfArcs::Contain(const Vector& from, const Vector& to) const
{
    Box place;
    place.Extend(cadcam::qdTPoint3d<float>(from));
    place.Extend(cadcam::qdTPoint3d<float>(to));
    // Marks add up over the arcs, so two arcs that each cover half of the line together contain
    // it.
    SI::EarlierCuts::Places passed;
    for (const std::uint64_t arc : Find(place, {}))
    {
        FindCommonStructures(m_stock)
            ->passedArcs.GetCuts(arc, [this, arc] { return MakeCuts(arc); })
            ->MarkCutBefore(from, to, passed);
        if (passed.all())
            return true;
    }
    return false;
}
} // namespace Verifier
