/*
 * Works out which blocks of the stock's grid need closer nails, and joins them to box-shaped
 * regions with a common factor. It first collects what each block needs, from the points that cuts
 * have left on the nails and from the paths of the tool tips. The factors that the blocks already
 * have are entered next, before any box is applied. Then the boxes are applied step by step, in
 * ascending order of their tags. After each step the chosen factors are turned into regions and
 * recorded as present, so a later step yields a region only where it asks for a finer grid.
 */
#include "qdVerifierCore/src/refine/PlanRefinement.h"

#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Place = RefineBlocks::Place;

// Values below 1 give 1, so that no negative number turns into a huge unsigned one. For example, 5
// gives 8, and 8 stays 8.
std::int32_t RoundUpToPowerOfTwo(std::int32_t value)
{
    // Keeps the result of `bit_ceil` within the range of a signed 32-bit number.
    constexpr std::int32_t kMost = 1 << 20;
    return static_cast<std::int32_t>(std::bit_ceil(static_cast<std::uint32_t>(std::clamp(value, 1, kMost))));
}

AlignedBox GetSpace(const VerifierUtil::RefineBox& box)
{
    // These names bind to the members by position, so this line depends on their order in the
    // struct.
    const auto& [low, high, factor, tag] = box;
    return {{low[0], low[1], low[2]}, {high[0], high[1], high[2]}};
}

// The value must not be negative, as the cast would make it huge. For example, 5 gives 4.
std::int32_t RoundDownToPowerOfTwo(std::int32_t value)
{
    return static_cast<std::int32_t>(std::bit_floor(static_cast<std::uint32_t>(value)));
}

/// Settings, read once for the whole plan.
struct RefineSettings
{
    int nailsPerDiameter = qdDebugSettings::GetNailsPerDiameter();
    int nailsPerPitch = qdDebugSettings::GetNailsPerPitch();
    int fixedFactor = qdDebugSettings::GetRefineFactor();
    // A setting of 12 becomes 16, and 0 or 1 becomes 2. As the limit is a power of two itself,
    // taking the minimum with it keeps other factors powers of two.
    std::int32_t largestFactor = std::max(2, RoundUpToPowerOfTwo(qdDebugSettings::GetMaxRefineFactor()));
    bool isIncremental = qdDebugSettings::GetIncrementalRefine();
    cadcam::qdTPoint3d<int> selected = qdDebugSettings::GetSelectRefined(); ///< refines only this block, for debugging
};

/// The pitch of a thread; 0 for other moves, and for less than one and a half turns.
float FindPitch(const qdvToolTrace& trace)
{
    constexpr double kLeastTurns = 1.5;
    // The second visitor takes the base class, and so catches each trace that isn't a thread.
    return VisitToolTrace(
        trace,
        [](const qdvThreadToolTrace& thread)
        {
            const qdvThreadToolTrace::Data& data = thread.GetData();
            // The angles are in radians. A thread with 10 turns over a way of 15 has the pitch
            // 1.5. Dividing by the turns below is possible because it happens only from
            // `kLeastTurns` on.
            const double turns = std::abs(data.endSpindleAngle - data.startSpindleAngle) / (2 * std::numbers::pi);
            const auto axis = static_cast<int>(data.spindleAxis);
            const float way = std::abs(data.machineEnd.position[axis] - data.machineStart.position[axis]);
            return turns >= kLeastTurns ? static_cast<float>(way / turns) : 0.0f;
        },
        [](const qdvToolTrace&) { return 0.0f; });
}

/// Finds how small the details are that each move can leave.
class MoveDetails
{
public:
    struct Detail
    {
        float size;          ///< greatest distance that nails should have there
        std::int32_t factor; ///< factor that the host has set for the tool
    };

    MoveDetails(const qdvSimulationList& simulation, float spacing, const RefineSettings& settings)
        : m_simulation(simulation), m_settings(settings), m_finestPitch(spacing * kFinestPitch)
    {
    }

    /// Null for a surface that no move has cut.
    const Detail* Find(std::int32_t number, std::uint32_t part)
    {
        const std::pair key(number, part);
        if (key == m_lastKey) // neighbouring nails mostly have the same move
            return m_last;
        // The key is stored before the search, so that a missing move is remembered too, with a
        // null result.
        m_lastKey = key;
        const qdvToolMove* const move = m_simulation.FindMoveOfNail(number);
        if (!move)
            return m_last = nullptr;
        // Each pair of move and part is measured once. Elements of a `std::map` stay in place when
        // others are inserted, so `m_last` and the returned pointers remain valid while the map
        // grows.
        const auto [known, isNew] = m_details.try_emplace(key);
        if (isNew)
            known->second = Measure(*move, part);
        return m_last = &known->second;
    }

private:
    // Means that nothing limits the distance. `AddNeed` then gets a ratio of almost 0, which
    // rounds to the factor 1, so that only its minimum and the tool's factor count.
    static constexpr float kAny = std::numeric_limits<float>::max();
    static constexpr float kFinestPitch = 0.1f; ///< in nail distances; a finer pitch is the feed of a turning tool

    // Takes the smaller of two distances: a share of the tool's diameter and a share of the pitch.
    // A diameter of 8 with 16 nails per diameter gives 0.5; if the pitch is 1.5 with 10 nails per
    // pitch, 0.15 wins. A setting of 0 or less switches its criterion off.
    Detail Measure(const qdvToolMove& move, std::uint32_t part) const
    {
        const qdvTool& tool = m_simulation.GetToolList().GetToolOfMove(move);
        const qdvAdditionalToolData& toolData = m_simulation.GetAdditionalToolData();
        Detail detail{kAny, 1};
        if (m_settings.nailsPerDiameter > 0)
        {
            // The widest matching element decides. Elements whose type has the index 0 match every
            // part. If none has a usable box, the diameter stays 0 and sets no limit.
            float diameter = 0;
            for (const qdvToolElement& element : tool.GetElements())
                if ((ToIndex(element.GetType()) == part || ToIndex(element.GetType()) == 0) &&
                    toolData.HasToolElementData(element.GetId()))
                {
                    const auto& box = toolData.GetToolElementData(element.GetId()).box;
                    if (box.IsInitialized())
                        diameter = std::max(diameter, box.GetMaximum().x - box.GetMinimum().x);
                }
            if (diameter > 0)
                detail.size = diameter / static_cast<float>(m_settings.nailsPerDiameter);
        }
        // With nails 0.5 apart, a pitch below 0.05 is ignored.
        if (const float pitch = FindPitch(move.GetTrace()); m_settings.nailsPerPitch > 0 && pitch >= m_finestPitch)
            detail.size = std::min(detail.size, pitch / static_cast<float>(m_settings.nailsPerPitch));
        // A tool without an entry keeps the factor 1, and entries below 1 count as 1.
        const auto& wanted = toolData.GetRefinePredefinitions();
        if (const auto found = wanted.find(m_simulation.GetCustomToolId(move.GetParameters())); found != wanted.end())
            detail.factor = std::max(1, found->second);
        return detail;
    }

    // Both references must outlive this object, as `Measure` reads them whenever a new pair turns
    // up.
    const qdvSimulationList& m_simulation;
    const RefineSettings& m_settings;
    const float m_finestPitch;
    std::map<std::pair<std::int32_t, std::uint32_t>, Detail> m_details; ///< by move and tool part
    std::optional<std::pair<std::int32_t, std::uint32_t>> m_lastKey;
    const Detail* m_last = nullptr;
};

/// All blocks of the stock, each with the factor that it needs and the one that it gets.
class BlockMap
{
public:
    // `m_places` has to be declared before `m_blocks`, because its count gives the size of that
    // vector.
    explicit BlockMap(const qdvExtFieldWorkpiece& stock)
        : m_places(stock),
          m_axes(stock.GetNailAxes()),
          m_space(stock.GetSpace()),
          m_blocks(m_places.GetAll().GetCount())
    {
    }

    const RefineSettings& GetSettings() const { return m_settings; }

    // Raises the need of each block that contains a point left by a known move, and then adds the
    // cuts that the nails don't show. Points without a move are original surface and ask for
    // nothing.
    void FindNeeds(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation, std::uint64_t moveCount,
        const std::function<void()>& giveWay)
    {
        const float spacing = stock.GetPrecision();
        MoveDetails details(simulation, spacing, m_settings);
        for (const qdvListSurface& surface : stock.GetSurfaces())
        {
            const int along = static_cast<int>(surface.GetDirection());
            const VerifierUtil::qdFieldCoordinateScaling& axis = m_axes[along];
            for (std::int32_t j = 0; j < surface.GetSecondAxis().count; ++j)
            {
                // Called once per row of nails, which keeps the time between two calls short
                // without the cost of a call for each nail.
                giveWay();
                for (std::int32_t i = 0; i < surface.GetFirstAxis().count; ++i)
                    for (const qdvSurfaceElement& point : surface.GetNail(i, j))
                        if (const auto* const detail = details.Find(point.data.GetMove(), point.data.GetPart()))
                        {
                            // A surface counts its nails along the two axes that follow its
                            // direction cyclically. For direction 2 (Z), `i` runs along X and `j`
                            // along Y; for direction 1 (Y), `i` runs along Z and `j` along X.
                            Place nail;
                            nail[(along + 1) % 3] = i;
                            nail[(along + 2) % 3] = j;
                            nail[along] = static_cast<std::int32_t>(std::clamp(
                                std::round(point.height / axis.spacing), 0.0f, static_cast<float>(axis.count - 1)));
                            AddNeed(GetBlock({m_places.FindBlock(0, nail[0] - 1), m_places.FindBlock(1, nail[1] - 1),
                                        m_places.FindBlock(2, nail[2] - 1)}),
                                *detail);
                        }
            }
        }
        FindHiddenNeeds(stock, simulation, moveCount, details, giveWay);
    }

    /// Finds cuts that pass between the nails: the tool's tip was at a place where the nails still show material.
    void FindHiddenNeeds(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation,
        std::uint64_t moveCount, MoveDetails& details, const std::function<void()>& giveWay)
    {
        constexpr std::uint64_t kMovesAtOnce = 1000;
        // Bounds the time for a very long piece, whose samples then lie farther apart. A float
        // still counts exactly up to this number.
        constexpr float kMostSteps = 1e4f;
        // In nail distances: a little above the tip, as the tip itself may lie on the floor of another cut.
        constexpr float kAboveTip = 0.01f;
        const float spacing = stock.GetPrecision();
        // The nails of the last surface are looked up by x and y and compared with z, so this
        // surface must be the one along Z.
        const qdvListSurface& upright = stock.GetSurfaces().back();
        const auto hasMaterial = [&](const qdvWorkpiece::Point& place)
        {
            // The check against the stock's space must come first, since there is no nail to look
            // at for a place outside. The nail's heights count from the base of the surface, hence
            // the subtraction.
            return m_space.Contains(place) &&
                   NailOps::IsInsideMaterial(upright.GetNail(SI::FindNearestLine(m_axes[0], place.x),
                                                 SI::FindNearestLine(m_axes[1], place.y)),
                       place.z - upright.GetBase());
        };
        // Declared outside of the loop, so that its memory can be used again for the next move.
        std::vector<qdvGeneralLinearToolTrace> pieces;
        for (std::uint64_t number = 0; number < moveCount; ++number)
        {
            if (number % kMovesAtOnce == 0)
                giveWay();
            const qdvToolMove& move = simulation.GetMoveList().GetMoveUnsafe(number);
            const auto& behaviors = simulation.GetAdditionalToolData().GetToolBehaviors();
            // A move whose flute removes nothing can't have left a hidden cut.
            if (!behaviors.Get(move.GetParameters().cutToolIndex, number).Flute.RemovesMaterial)
                continue;
            ToolTraceUtil::ConvertToGeneralLinearToolTrace(move.GetTrace(), pieces, stock);
            for (const qdvGeneralLinearToolTrace& piece : pieces)
            {
                // The added 1 makes the samples lie closer than one nail distance, unless the
                // limit applies. A piece of length 2.3 with a spacing of 0.5 gets 5 + 1 = 6 steps.
                // A piece without length gets one step.
                const float steps = std::min(std::ceil(Length(piece.GetMoveVector()) / spacing) + 1, kMostSteps);
                // Starts at 1, so the end of the piece is sampled but not its start. This also
                // avoids a division by 0 for a piece without length.
                for (float step = 1; step <= steps; ++step)
                {
                    const MATH::Frame<float> frame = piece.GetPositionAt(step / steps);
                    const auto place = frame.position + frame.GetAxis() * (kAboveTip * spacing);
                    // The box reaches one nail distance to each side, so blocks next to a cut near
                    // their border are refined as well. The part 0 restricts the measured diameter
                    // to elements whose type has the index 0.
                    if (hasMaterial(place))
                        m_places.FindBlocks(AlignedBox(place, place).Grown(spacing))
                            .ForEach([&](const Place& block) { AddNeed(GetBlock(block), *details.Find(number, 0)); });
                }
            }
        }
    }

    void SetPresent(const FineParts& parts)
    {
        m_places.GetAll().ForEach(
            [&](const Place& place)
            {
                // Owners are counted from 1, hence the index `owner - 1`. Blocks without an owner
                // keep the present factor 1.
                if (const std::int32_t owner = parts.FindOwner(place); owner > 0)
                    GetBlock(place).present = parts.Get()[owner - 1].factor;
            });
    }

    // Raises the factor of the blocks that the box touches. Where several boxes of a step overlap,
    // the greatest factor wins, whatever their order.
    void Apply(const VerifierUtil::RefineBox& box)
    {
        const std::int32_t most = m_settings.largestFactor;
        const AlignedBox space = GetSpace(box);
        // The comparisons include equality, so a box that only touches a face of the stock is
        // ignored too.
        for (int axis = 0; axis < 3; ++axis)
            if (space.max[axis] <= m_space.min[axis] || space.min[axis] >= m_space.max[axis])
                return; // the box lies outside of the stock
        m_places.FindBlocks(space).ForEach(
            [&](const Place& place)
            {
                Block& block = GetBlock(place);
                if (block.needed == 0 || !IsSelected(place))
                    return;
                // If a block needs 8, a box factor of 3 gives 4, 0 gives 8, and -5 gives 4, as the
                // limit 5 is rounded down.
                std::int32_t factor = box.factor > 0 ? RoundUpToPowerOfTwo(box.factor) : block.needed;
                // The factor is bounded before its sign changes, because the smallest integer has
                // no positive counterpart.
                if (box.factor < 0)
                    factor = std::min(factor, RoundDownToPowerOfTwo(-std::max(box.factor, -most)));
                factor = std::min(factor, most);
                // The fixed factor replaces any factor above 1, and isn't bounded by `most`.
                if (m_settings.fixedFactor > 1 && factor > 1)
                    factor = RoundUpToPowerOfTwo(m_settings.fixedFactor);
                // Blocks that are already this fine are left alone, so a block refined by 4 in an
                // earlier step is taken up again only for 8 or more.
                if (factor > block.present)
                    block.factor = std::max(block.factor, factor);
            });
    }

    /// Whether the box stands for the rest of the stock, which is to be as fine as the tools need.
    bool IsForRest(const VerifierUtil::RefineBox& box) const
    {
        // The box contains the whole grid if it contains two opposite corners. A positive factor
        // is an explicit wish, and so never stands for the rest.
        const AlignedBox grid = m_places.GetBox(m_places.GetAll());
        const AlignedBox space = GetSpace(box);
        return box.factor <= 0 && space.Contains(grid.min) && space.Contains(grid.max);
    }

    /// Unites neighbouring blocks with the same factor to regions, and appends these.
    void TakeRegions(std::int32_t step, bool areWanted, std::vector<RefineRegion>& regions)
    {
        constexpr std::int32_t kMostNails = 700; // greatest number of nails along each side of a refined region
        const RefineBlocks::Range all = m_places.GetAll();
        all.ForEach(
            [&](const Place& first)
            {
                const std::int32_t factor = GetBlock(first).factor;
                if (factor < 2)
                    return;
                // Each block has `factor * kCells` nail distances along a side after the
                // refinement. At least one block is taken, even if it alone exceeds the limit.
                const std::int32_t mostBlocks = std::max(1, kMostNails / (factor * RefineBlocks::kCells));
                RefineBlocks::Range region{first, first};
                // Grows the region along one axis after the other, by whole layers, so that it
                // stays a box. If a row of three equal blocks is followed by a row with only two
                // of them, the region ends after the first row, and the two blocks go to another
                // region.
                for (int axis = 0; axis < 3; ++axis)
                    while (region.last[axis] < std::min(all.last[axis], first[axis] + mostBlocks - 1) &&
                           HasFactor(region, axis, factor))
                        ++region.last[axis];
                region.ForEach(
                    [&](const Place& place)
                    {
                        // A factor of 0 keeps these blocks out of all further regions of this
                        // step. The present factor stops later steps from asking for the same
                        // again.
                        GetBlock(place).factor = 0;
                        GetBlock(place).present = factor;
                    });
                regions.push_back({m_places.GetBox(region), factor, step, areWanted});
            });
    }

private:
    static constexpr std::int32_t kLeast = 2; ///< the least factor for a surface that was cut
    // Bounds the ratio before it is cast to an integer, so a tiny detail can't overflow it.
    static constexpr float kMostNeeded = 1 << 10;
    // Absorbs rounding errors: without it, a ratio of 2.000001 would be rounded up to 3, and then
    // to the factor 4 instead of 2.
    static constexpr float kAlmost = 0.999999f;

    struct Block
    {
        std::int32_t needed = 0; ///< 0 if the block has no cut surface
        std::int32_t factor = 0;
        std::int32_t present = 1;
    };

    // Only ever raises the need, so the order of the calls doesn't matter. With a spacing of 0.5
    // and a size of 0.15, the ratio is 3.33, which gives the factor 4.
    void AddNeed(Block& block, const MoveDetails::Detail& detail) const
    {
        const float finer = std::min(m_axes[0].spacing / detail.size, kMostNeeded);
        block.needed = std::max({block.needed, kLeast, RoundUpToPowerOfTwo(detail.factor),
            RoundUpToPowerOfTwo(static_cast<std::int32_t>(std::ceil(finer * kAlmost)))});
    }

    bool IsSelected(const Place& place) const
    {
        // A negative coordinate matches all blocks along its axis, so three negative ones switch
        // the selection off.
        const auto isAt = [&](int axis)
        { return m_settings.selected[axis] < 0 || m_settings.selected[axis] == place[axis]; };
        return isAt(0) && isAt(1) && isAt(2);
    }

    Block& GetBlock(const Place& place) { return m_blocks[m_places.GetAll().GetNumber(place)]; }

    /// Whether all blocks in the layer behind a range have this factor.
    bool HasFactor(RefineBlocks::Range blocks, int axis, std::int32_t factor)
    {
        // The range is a copy, so the caller's region stays unchanged. The caller must make sure
        // that there is another layer, as `GetBlock` needs a place within the grid.
        blocks.first[axis] = blocks.last[axis] = blocks.last[axis] + 1;
        bool result = true;
        blocks.ForEach([&](const Place& place) { result &= GetBlock(place).factor == factor; });
        return result;
    }

    const RefineSettings m_settings;
    RefineBlocks m_places;
    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    AlignedBox m_space;
    std::vector<Block> m_blocks;
};
} // namespace

std::vector<RefineRegion> PlanRefinement(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation,
    std::uint64_t moveCount, const std::vector<VerifierUtil::RefineBox>& boxes, const FineParts& present,
    const std::function<void()>& giveWay)
{
    BlockMap blocks(stock);
    blocks.FindNeeds(stock, simulation, moveCount, giveWay);
    blocks.SetPresent(present);
    // Without incremental refinement, all boxes form a single step under the lowest tag, and
    // overlapping boxes are combined before any region is built.
    const std::int32_t lowestTag = boxes.empty() ? 0 : std::ranges::min(boxes, {}, &VerifierUtil::RefineBox::tag).tag;
    std::map<std::int32_t, std::vector<VerifierUtil::RefineBox>> steps;
    for (const VerifierUtil::RefineBox& box : boxes)
        steps[blocks.GetSettings().isIncremental ? box.tag : lowestTag].push_back(box);
    std::vector<RefineRegion> regions;
    for (const auto& [step, boxesOfStep] : steps)
    {
        for (const VerifierUtil::RefineBox& box : boxesOfStep)
            blocks.Apply(box);
        // Regions are marked as not wanted only in the last of several steps, and only if its last
        // box stands for the rest. A single step is thus always wanted, even if its box covers
        // everything.
        const bool isLast = step == steps.rbegin()->first && steps.size() > 1;
        blocks.TakeRegions(step, !isLast || !blocks.IsForRest(boxesOfStep.back()), regions);
    }
    return regions;
}
} // namespace Verifier
