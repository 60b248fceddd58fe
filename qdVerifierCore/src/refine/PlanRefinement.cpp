#include "qdVerifierCore/src/refine/PlanRefinement.h"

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
using Place = std::array<std::int32_t, 3>;

constexpr std::int32_t kNailsPerBlock = kNailsPerRefinedBlock;

std::int32_t RoundUpToPowerOfTwo(std::int32_t value)
{
    constexpr std::int32_t kMost = 1 << 20;
    return static_cast<std::int32_t>(std::bit_ceil(static_cast<std::uint32_t>(std::clamp(value, 1, kMost))));
}

/// Of a thread that the tool cuts, or else 0. Less than one and a half turns are no thread.
float FindPitch(const qdvToolTrace& trace)
{
    constexpr double kLeastTurns = 1.5;
    return VisitToolTrace(
        trace,
        [](const qdvThreadToolTrace& thread)
        {
            const qdvThreadToolTrace::Data& data = thread.GetData();
            const double turns = std::abs(data.endSpindleAngle - data.startSpindleAngle) / (2 * std::numbers::pi);
            const auto axis = static_cast<int>(data.spindleAxis);
            const float way = std::abs(data.machineEnd.position[axis] - data.machineStart.position[axis]);
            return turns >= kLeastTurns ? static_cast<float>(way / turns) : 0.0f;
        },
        [](const qdvToolTrace&) { return 0.0f; });
}

/// How small the details are that each move leaves.
class MoveDetails
{
public:
    struct Detail
    {
        float size;          ///< that the distance of two nails shouldn't exceed
        std::int32_t factor; ///< that the host wants for the tool
    };

    MoveDetails(const qdvSimulationList& simulation, float spacing)
        : m_simulation(simulation), m_finestPitch(spacing * kFinestPitch)
    {
    }

    std::optional<Detail> Find(const qdvVertexData& data)
    {
        const qdvToolMove* const move = m_simulation.GetMoveList().FindMove(data.GetMove());
        if (!move)
            return {};
        const auto [known, isNew] = m_details.try_emplace({data.GetMove(), data.GetPart()});
        if (isNew)
            known->second = Measure(*move, data.GetPart());
        return known->second;
    }

private:
    static constexpr float kAny = std::numeric_limits<float>::max();
    static constexpr float kFinestPitch = 0.1f; ///< in nail distances; finer ones are the feed of a turning tool

    Detail Measure(const qdvToolMove& move, std::uint32_t part) const
    {
        const qdvTool& tool = m_simulation.GetToolList().GetToolOfMove(move);
        const qdvAdditionalToolData& toolData = m_simulation.GetAdditionalToolData();
        Detail detail{kAny, 1};
        if (const int nails = qdDebugSettings::GetNailsPerDiameter(); nails > 0)
        {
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
                detail.size = diameter / static_cast<float>(nails);
        }
        const int nailsPerPitch = qdDebugSettings::GetNailsPerPitch();
        if (const float pitch = FindPitch(move.GetTrace()); nailsPerPitch > 0 && pitch >= m_finestPitch)
            detail.size = std::min(detail.size, pitch / static_cast<float>(nailsPerPitch));
        const auto& wanted = toolData.GetRefinePredefinitions();
        if (const auto found = wanted.find(tool.GetCustomId()); found != wanted.end())
            detail.factor = std::max(1, found->second);
        return detail;
    }

    const qdvSimulationList& m_simulation;
    const float m_finestPitch;
    std::map<std::pair<std::int32_t, std::uint32_t>, Detail> m_details; ///< by move and part
};

/// The stock in blocks of nails, each with the factor that it needs and the one that it gets.
class BlockMap
{
public:
    explicit BlockMap(const qdvExtFieldWorkpiece& stock)
        : m_axes(FindAxes(stock)),
          m_space(stock.GetWorkspace().IsInitialized() ? stock.GetWorkspace() : stock.GetStockBox())
    {
        for (int axis = 0; axis < 3; ++axis)
            m_counts[axis] = std::max(1, (m_axes[axis].count - kNailsBesideLast + kNailsPerBlock - 1) / kNailsPerBlock);
        m_blocks.resize(static_cast<std::size_t>(m_counts[0]) * m_counts[1] * m_counts[2]);
    }

    void FindNeeds(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation)
    {
        const float spacing = stock.GetPrecision();
        MoveDetails details(simulation, spacing);
        for (const qdvListSurface& surface : stock.GetSurfaces())
        {
            const int along = static_cast<int>(surface.GetDirection());
            const VerifierUtil::qdFieldCoordinateScaling& axis = m_axes[along];
            for (std::int32_t j = 0; j < surface.GetSecondAxis().count; ++j)
                for (std::int32_t i = 0; i < surface.GetFirstAxis().count; ++i)
                    for (const qdvSurfaceElement& point : surface.GetNail(i, j))
                        if (const auto detail = details.Find(point.data))
                        {
                            Place nail;
                            nail[(along + 1) % 3] = i;
                            nail[(along + 2) % 3] = j;
                            nail[along] = static_cast<std::int32_t>(std::clamp(
                                std::round(point.height / axis.spacing), 0.0f, static_cast<float>(axis.count - 1)));
                            Block& block =
                                GetBlock({FindBlock(0, nail[0]), FindBlock(1, nail[1]), FindBlock(2, nail[2])});
                            block.needed = std::max({block.needed, kLeast, detail->factor,
                                RoundUpToPowerOfTwo(static_cast<std::int32_t>(
                                    std::ceil(std::min(spacing / detail->size, kMostNeeded) * kAlmost)))});
                        }
        }
    }

    void SetPresent(const FineParts::Part& part)
    {
        Place first;
        Place last;
        for (int axis = 0; axis < 3; ++axis)
        {
            const float half = m_axes[axis].spacing / 2;
            first[axis] = FindBlock(axis, SI::FindNearestLine(m_axes[axis], part.box.min[axis] + half));
            last[axis] = FindBlock(axis, SI::FindNearestLine(m_axes[axis], part.box.max[axis] - half));
        }
        ForEach(first, last, [&](const Place& place) { GetBlock(place).present = part.factor; });
    }

    void Apply(const VerifierUtil::RefineBox& box)
    {
        const int fixed = qdDebugSettings::GetRefineFactor();
        const std::int32_t most = std::max(2, RoundUpToPowerOfTwo(qdDebugSettings::GetMaxRefineFactor()));
        Place first;
        Place last;
        for (int axis = 0; axis < 3; ++axis)
        {
            if (box.maximum[axis] <= m_space.GetMinimum()[axis] || box.minimum[axis] >= m_space.GetMaximum()[axis])
                return; // beside the stock
            first[axis] = FindBlock(axis, SI::FindNearestLine(m_axes[axis], box.minimum[axis]));
            last[axis] = FindBlock(axis, SI::FindNearestLine(m_axes[axis], box.maximum[axis]));
        }
        ForEach(first, last,
            [&](const Place& place)
            {
                Block& block = GetBlock(place);
                if (block.needed == 0)
                    return;
                std::int32_t factor = box.factor > 0 ? box.factor : block.needed;
                if (box.factor < 0)
                    factor = std::min(factor, -std::max(box.factor, -most));
                factor = std::min(factor, most);
                if (fixed > 1 && factor > 1)
                    factor = RoundUpToPowerOfTwo(fixed);
                if (factor > block.present)
                    block.factor = std::max(block.factor, factor);
            });
    }

    /// Neighbours with the same factor come together.
    void TakeRegions(std::int32_t step, std::vector<RefineRegion>& regions)
    {
        constexpr std::int32_t kMostNails = 700; // along a side, when the region is refined
        ForEach({0, 0, 0}, {m_counts[0] - 1, m_counts[1] - 1, m_counts[2] - 1},
            [&](const Place& first)
            {
                const std::int32_t factor = GetBlock(first).factor;
                if (factor < 2)
                    return;
                const std::int32_t mostBlocks = std::max(1, kMostNails / (factor * kNailsPerBlock));
                Place last = first;
                for (int axis = 0; axis < 3; ++axis)
                    while (last[axis] + 1 < std::min(m_counts[axis], first[axis] + mostBlocks) &&
                           HasFactor(first, last, axis, factor))
                        ++last[axis];
                const bool isNeeded = GetBlock(first).needed >= factor;
                ForEach(first, last,
                    [&](const Place& place)
                    {
                        GetBlock(place).factor = 0;
                        GetBlock(place).present = factor;
                    });
                regions.push_back({GetBox(first, last), factor, step, isNeeded});
            });
    }

private:
    using Axes = std::array<VerifierUtil::qdFieldCoordinateScaling, 3>;

    /// Stocks with nails along Z alone have no grid over it. Their blocks reach from the bottom to the top.
    static Axes FindAxes(const qdvExtFieldWorkpiece& stock)
    {
        Axes axes = stock.GetScaling();
        if (axes[2].count > 0)
            return axes;
        const float length = stock.GetSize().z;
        axes[2] = {kNailsPerBlock, length / (kNailsPerBlock - 1), length, stock.GetStockBox().GetMinimum().z};
        return axes;
    }

    /// So few nails belong to the block before them: a part of its own would be too thin to show them.
    static constexpr std::int32_t kNailsBesideLast = 2;

    static constexpr std::int32_t kLeast = 2; ///< for a surface that was cut
    static constexpr float kMostNeeded = 1 << 10;
    static constexpr float kAlmost = 0.999999f;

    struct Block
    {
        std::int32_t needed = 0; ///< 0 without a surface that was cut
        std::int32_t factor = 0;
        std::int32_t present = 1;
    };

    std::int32_t FindBlock(int axis, std::int32_t nail) const
    {
        return std::min(nail / kNailsPerBlock, m_counts[axis] - 1);
    }
    Block& GetBlock(const Place& p) { return m_blocks[p[0] + m_counts[0] * (p[1] + m_counts[1] * p[2])]; }

    template <class Use>
    static void ForEach(const Place& first, const Place& last, const Use& use)
    {
        for (std::int32_t z = first[2]; z <= last[2]; ++z)
            for (std::int32_t y = first[1]; y <= last[1]; ++y)
                for (std::int32_t x = first[0]; x <= last[0]; ++x)
                    use(Place{x, y, z});
    }

    /// Of the layer behind a range of blocks.
    bool HasFactor(Place first, Place last, int axis, std::int32_t factor)
    {
        first[axis] = last[axis] = last[axis] + 1;
        bool result = true;
        ForEach(first, last, [&](const Place& place) { result &= GetBlock(place).factor == factor; });
        return result;
    }

    AlignedBox GetBox(const Place& first, const Place& last) const
    {
        AlignedBox box;
        for (int axis = 0; axis < 3; ++axis)
        {
            const float half = m_axes[axis].spacing / 2;
            box.min[axis] = m_axes[axis].GetLine(first[axis] * kNailsPerBlock) - half;
            box.max[axis] = m_axes[axis].GetLine(std::max((last[axis] + 1) * kNailsPerBlock,
                                last[axis] + 1 == m_counts[axis] ? m_axes[axis].count : 0)) -
                            half;
        }
        return box;
    }

    Axes m_axes;
    qdvWorkpiece::Box m_space;
    Place m_counts;
    std::vector<Block> m_blocks;
};
} // namespace

std::array<std::int32_t, 3> GetFirstBlock(const geom::TAlignedBox3<float>& region, const qdvWorkpiece& stock)
{
    const cadcam::qdTPoint3d<float> place =
        (region.min - stock.GetStockBox().GetMinimum()) / (kNailsPerBlock * stock.GetPrecision());
    const auto round = [](float value) { return static_cast<std::int32_t>(std::lround(value)); };
    return {round(place.x), round(place.y), round(place.z)};
}

std::vector<RefineRegion> PlanRefinement(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation,
    const std::vector<VerifierUtil::RefineBox>& boxes, std::span<const FineParts::Part> present)
{
    BlockMap blocks(stock);
    blocks.FindNeeds(stock, simulation);
    for (const FineParts::Part& part : present)
        blocks.SetPresent(part);
    std::map<std::int32_t, std::vector<VerifierUtil::RefineBox>> steps;
    for (const VerifierUtil::RefineBox& box : boxes)
        steps[box.tag].push_back(box);
    std::vector<RefineRegion> regions;
    for (const auto& [step, boxesOfStep] : steps)
    {
        for (const VerifierUtil::RefineBox& box : boxesOfStep)
            blocks.Apply(box);
        blocks.TakeRegions(step, regions);
    }
    return regions;
}
} // namespace Verifier
