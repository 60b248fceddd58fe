/*
 * Turns the moves of a simulation into plain records: for a straight move its ends, its tool and a
 * code for how the tool's parts behave, and for a tool the profiles of the parts in use. One pass
 * in the order of the moves builds both, so the length that each tool has gone can be summed up on
 * the way. Moves with other traces are left out, also from these lengths.
 */
#include "qdVerifierCore/src/state/DescribeToolsAndMoves.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Contour = cadcam::qd2dContour<double>;
using Behavior = VerifierUtil::qdvToolElementBehavior;

std::uint32_t GetPartCode(const Behavior& behavior, bool isRapid)
{
    const bool cuts = behavior.GetMode(isRapid) == VerifierUtil::qdvMaterialMode::Cut;
    const bool mustNotTouch = behavior.IsCollisionChecked || isRapid;
    return (cuts ? 1u : 0u) | (mustNotTouch ? 2u : 0u);
}

misc::qdAutoPointer<Contour> MakeProfile(qdvTool::Elements elements, const qdvAdditionalToolData& toolData)
{
    const auto profile = misc::MakeAutoPointer<Contour>();
    for (const qdvToolElement& element : elements)
        if (toolData.HasToolElementProfileData(element.GetId()))
            profile->AddGeometries(Contour(toolData.GetToolElementProfileData(element.GetId())));
        else
            LogLine() << "WARNING: GetToolsAndMoves can't handle non-revolved solids!";
    return profile;
}

void AddProfile(VerifierUtil::ToolRecord& record, std::size_t part, const misc::qdAutoPointer<Contour>& profile)
{
    record.profiles[part] = profile;
    // An empty profile is stored too. As it isn't null, it isn't built again for the next move.
    if (profile->IsEmpty())
        return;
    const auto corner = profile->GetBoundingBox().GetMaximum();
    record.maximumRadius = std::max(record.maximumRadius, static_cast<float>(corner.x));
    record.maximumHeight = std::max(record.maximumHeight, static_cast<float>(corner.y));
}
} // namespace

std::int32_t ToMoveNumberOfHost(float moveId)
{
    constexpr double kLowest = std::numeric_limits<std::int32_t>::min();
    constexpr double kHighest = std::numeric_limits<std::int32_t>::max();
    // Only NaN differs from itself, and gives 0. The limits are compared as double, as a float
    // would round the highest one up to 2147483648, which doesn't fit into the result. Fractions
    // are cut off, so 7.9 gives 7.
    return moveId == moveId ? static_cast<std::int32_t>(std::clamp<double>(moveId, kLowest, kHighest)) : 0;
}

ToolsAndMoves DescribeToolsAndMoves(const qdvSimulationList& simulation)
{
    ToolsAndMoves result;
    std::map<std::int32_t, float> lengths; // that each tool has gone
    const qdvAdditionalToolData& toolData = simulation.GetAdditionalToolData();
    for (std::uint64_t index = 0; index < simulation.GetMoveList().GetCount(); ++index)
    {
        const qdvToolMove& move = simulation.GetMoveList().GetMoveUnsafe(index);
        const auto* trace = dynamic_cast<const qdvLinearToolTrace*>(&move.GetTrace());
        if (!trace)
            continue;
        const qdvTool& tool = simulation.GetToolList().GetToolOfMove(move);
        const VerifierUtil::qdvToolBehavior& behavior = toolData.GetToolBehaviors().Get(tool.GetIndex(), index);
        VerifierUtil::ToolRecord& toolRecord = result.tools[tool.GetIndex()];
        float& length = lengths[tool.GetIndex()];
        VerifierUtil::MoveRecord record{trace->GetStartPosition(), trace->GetEndPosition(), tool.GetIndex(), length, 0};
        for (std::size_t part = 0; part < toolRecord.profiles.size(); ++part)
        {
            const Behavior& ofPart = GetToolElementBehavior(behavior, FromIndex(part));
            // Each part has two bits. If part 1 doesn't cut in a rapid move, its code 2 is shifted
            // by 2 and gives 8.
            record.partCode |= GetPartCode(ofPart, move.GetParameters().isRapid) << (2 * part);
            const bool isUsed = ofPart.RemovesMaterial || ofPart.AddMaterial || ofPart.IsCollisionChecked;
            // The behavior is looked up for each move, so a part gets its profile at the first
            // move that uses it, and has none if no move does.
            if (isUsed && !toolRecord.profiles[part])
                AddProfile(toolRecord, part, MakeProfile(tool.GetElementsOfPart(FromIndex(part)), toolData));
        }
        // Added after the record was made, which so holds the length before the move: for moves of
        // 10 and 5, the records have 0 and 10.
        length += Length(trace->GetMoveVector());
        // If two moves have the same number, the later one replaces the earlier.
        result.moves.insert_or_assign(ToMoveNumberOfHost(move.GetParameters().moveId), record);
    }
    return result;
}
} // namespace Verifier
