/*
 * Converts between the engine's list, which keeps full parameter sets by move, and one map of
 * changes for each parameter, as files have it. The constructor splits the sets and Restore joins
 * them again, with `current` and `currentFrom` holding the last set. Restore points are likewise
 * spread over the maps and gathered from them. ForEachMap pairs each map with its parameter, so
 * GetValues sets the order for all of this.
 */
#include "qdVerifierCore/src/persistence/StoredParameterList.h"

#include "qdVerifierCore/src/persistence/StoredBehavior.h"

namespace Verifier
{
StoredParameterList::StoredParameterList(const qdvTimeTrackedParameterList& list)
{
    for (const auto& [moveIndex, parameters] : list.GetChanges())
    {
        currentFrom = moveIndex;
        current = parameters;
        ForEachMap(current,
            [moveIndex](auto& map, const auto& value)
            {
                // Keeps a value only where it differs from the one before. A tolerance of 0.1 from
                // move 0, 0.1 from 50 and 0.2 from 80 leaves entries at 0 and 80. Adding at the
                // end relies on rising move indices.
                if (map.changes.empty() || !(std::prev(map.changes.end())->second == value))
                    map.changes.emplace_hint(map.changes.end(), moveIndex, value);
            });
    }
}

std::map<std::uint64_t, qdvTimeTrackedParameters> StoredParameterList::Restore()
{
    std::map<std::uint64_t, Parameters> changes;
    Parameters parameters;
    ForEachMap(parameters,
        [&changes](const auto& map, auto&)
        {
            // Only creates the entry. The values come afterwards, when every move at which any
            // parameter changed is known.
            for (const auto& [moveIndex, value] : map.changes)
                changes[moveIndex];
        });
    // Each parameter gets its latest value at or before the move. GetValueAt throws if a parameter
    // has none that early.
    for (auto& [moveIndex, change] : changes)
        ForEachMap(change, [index = moveIndex](const auto& map, auto& value) { value = map.GetValueAt(index); });
    // The last set is stored whole and takes precedence. With changes at 0, 50 and 80 and
    // `currentFrom` at 50, the entries at 50 and 80 go, and `current` is put at 50.
    changes.erase(changes.lower_bound(currentFrom), changes.end());
    changes[currentFrom] = current;
    return changes;
}

void StoredParameterList::AddRestorePoint(std::int64_t time, std::uint64_t moveCount, Parameters then)
{
    ForEachMap(then,
        [time, moveCount](auto& map, const auto& value)
        {
            const auto next = map.changes.lower_bound(moveCount);
            const auto count = static_cast<std::uint64_t>(std::distance(map.changes.begin(), next));
            // With changes at 0 and 80, a point after 60 moves that has the first value gets count
            // 1 and index 0. A point after 80 moves with the second value finds only the first one
            // before it, so it gets count 2 and index 80.
            const bool isOlder = count > 0 && std::prev(next)->second == value;
            const std::uint64_t lastIndex = isOlder ? std::prev(next)->first : moveCount;
            map.restorePoints.Add(time, {isOlder ? count : count + 1, static_cast<std::int32_t>(lastIndex), value});
        });
}

bool StoredParameterList::HasRestorePoint(std::int64_t time)
{
    bool isInAll = true;
    // `current` is passed only because ForEachMap needs a set to pair with the maps; its values
    // aren't used.
    ForEachMap(current, [&](const auto& map, auto&) { isInAll &= map.restorePoints.points.contains(time); });
    return isInAll;
}

qdvTimeTrackedParameters StoredParameterList::GetParametersAtRestorePoint(std::int64_t time)
{
    Parameters parameters;
    // Every map must have this time, so HasRestorePoint has to be true for it.
    ForEachMap(
        parameters, [time](const auto& map, auto& value) { value = map.restorePoints.points.at(time).lastValue; });
    return parameters;
}
} // namespace Verifier

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvCollisionHandling::Tolerances& tolerances, unsigned int)
{
    auto& [flute, shaft, arbor, holder] = tolerances.m_parts;
    SerializeAll(
        archive, flute, shaft, arbor, holder, tolerances.m_rapid, tolerances.m_rapidAcceleration, tolerances.m_epsilon);
}

template <class Archive>
void serialize(Archive& archive, qdvCollisionHandling::SafetyDistances& distances, unsigned int)
{
    auto& [flute, shaft, arbor, holder] = distances.m_parts;
    SerializeAll(archive, flute, shaft, arbor, holder);
}

template <class Archive>
void serialize(Archive& archive, qdvTimeTrackedParameters& parameters, unsigned int)
{
    std::apply([&archive](auto&... values) { SerializeAll(archive, values...); }, GetValues(parameters));
}

template <class Archive>
void SerializeList(Archive& archive, StoredParameterList& list)
{
    // One template serves both directions, so the order of saving and loading can't drift apart.
    SerializeAll(archive, list.currentFrom, list.current);
    list.ForEachMap(list.current, [&archive](auto& map, auto&) { archive& map; });
}

void serialize(misc::qdBOBoostArchive& archive, StoredParameterList& list, unsigned int)
{
    SerializeList(archive, list);
}

void serialize(misc::qdBIBoostArchive& archive, StoredParameterList& list, unsigned int)
{
    SerializeList(archive, list);
}
} // namespace boost::serialization
