/*
 * Holds the behaviors of all tools by tool number, each as a map of changes with restore points.
 * Older files list a behavior for every move; loading condenses them into the same map of changes,
 * so that the queries work on one form only. isMoveByMove tells afterwards which form the file
 * had.
 */
#pragma once

#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredRestorePoints.h"

namespace Verifier
{
/// The behaviors of one tool.
struct StoredBehaviorHistory
{
    using Behavior = VerifierUtil::qdvToolBehavior;

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // The file has the number of changes a second time behind the map. What loading reads into
        // it is dropped.
        std::uint64_t changeCount = changes.size();
        SerializeAll(archive, changes, changeCount);
        restorePoints.Serialize(archive, true, version >= 1);
    }

    std::map<std::int32_t, Behavior> changes; ///< by the first move
    StoredRestorePoints<StoredChangePoint<Behavior>, std::map<std::int32_t, Behavior>> restorePoints;
};

/// Those of all tools.
struct StoredBehaviorMap
{
    using Behavior = VerifierUtil::qdvToolBehavior;

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // Saving has version 2, so the older form is only ever read.
        isMoveByMove = version < 2;
        if (isMoveByMove)
            LoadMoveByMove(archive);
        else
            archive& tools;
    }

    template <class Archive>
    void LoadMoveByMove(Archive& archive)
    {
        std::map<std::int32_t, std::map<std::uint64_t, Behavior>> behaviors;
        archive& behaviors;
        for (const auto& [tool, ofMoves] : behaviors)
        {
            auto& changes = tools[tool].changes;
            // Keeps the first move of each run of equal behaviors: A, A, B for the moves 0, 1, 2
            // become A at 0 and B at 2. The moves come in ascending order, so the end is the right
            // hint.
            for (const auto& [moveIndex, behavior] : ofMoves)
                if (changes.empty() || !(std::prev(changes.end())->second == behavior))
                    changes.emplace_hint(changes.end(), static_cast<std::int32_t>(moveIndex), behavior);
        }
    }

    bool HasRestorePoint(std::int64_t time, std::int32_t toolCount) const
    {
        // One tool without an entry or without a point at this time is enough for false. With no
        // tools the answer is true.
        for (std::int32_t tool = 0; tool < toolCount; ++tool)
            if (const auto found = tools.find(tool);
                found == tools.end() || !found->second.restorePoints.points.contains(time))
                return false;
        return true;
    }

    bool AddMaterial() const
    {
        // A tool also counts when only the last value of a restore point adds material and none of
        // its changes does.
        const auto adds = [](const auto& change) { return change.second.AddsMaterial(); };
        const auto addedThen = [](const auto& point) { return point.second.lastValue.AddsMaterial(); };
        return std::ranges::any_of(tools,
            [&](const auto& tool)
            {
                return std::ranges::any_of(tool.second.changes, adds) ||
                       std::ranges::any_of(tool.second.restorePoints.points, addedThen);
            });
    }

    std::map<std::int32_t, StoredBehaviorHistory> tools;
    bool isMoveByMove = false; ///< as older files have it; tools without moves are missing then
};
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredBehaviorHistory, 1)
BOOST_CLASS_VERSION(Verifier::StoredBehaviorMap, 2)
