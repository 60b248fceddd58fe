#pragma once

#include "qdVerifierCore/src/persistence/StoredRestorePoints.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameterList.h"

namespace Verifier
{
/// From which move on which value of one parameter holds.
template <class T>
struct StoredChangeMap
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        constexpr std::uint32_t kFirstWithRestorePoints = 982;
        constexpr std::uint32_t kFirstCurrent = 2019;
        archive& changes;
        restorePoints.Serialize(archive, IsSince(archive, kFirstWithRestorePoints), IsSince(archive, kFirstCurrent));
    }

    const T& GetValueAt(std::uint64_t moveIndex) const
    {
        const auto next = changes.upper_bound(moveIndex);
        CheckStored(next != changes.begin());
        return std::prev(next)->second;
    }

    std::map<std::uint64_t, T> changes;
    StoredRestorePoints<StoredChangePoint<T>, std::map<std::uint64_t, T>> restorePoints;
};

/// In the order of the file. All files that have any have the same ones.
inline auto GetValues(qdvTimeTrackedParameters& parameters)
{
    auto& [normal, lower, upper] = parameters.wirePlane;
    return std::tie(parameters.rotaryAxis, parameters.cuttingTolerance, parameters.collisionTolerances,
        parameters.safetyDistances, parameters.forceCorrectMaterialRemoval, normal, lower, upper,
        parameters.experimentalSettings, parameters.noCutHistory);
}

template <class... Values>
std::tuple<StoredChangeMap<Values>...> MakeChangeMaps(std::tuple<Values&...>);

/// The parameters that hold for moves. Files tell each one's changes apart; the engine keeps all together.
struct StoredParameterList
{
    using Parameters = qdvTimeTrackedParameters;

    StoredParameterList() = default;
    explicit StoredParameterList(const qdvTimeTrackedParameterList& list);

    /// By the first moves for which they hold.
    std::map<std::uint64_t, Parameters> Restore();

    /// These parameters held after that many moves.
    void AddRestorePoint(std::int64_t time, std::uint64_t moveCount, Parameters then);
    bool HasRestorePoint(std::int64_t time);
    Parameters GetParametersAtRestorePoint(std::int64_t time);

    /// Calls `visit(map, value)` for every parameter, in the order of the file.
    template <class Visit>
    void ForEachMap(Parameters& parameters, const Visit& visit)
    {
        std::apply([&](auto&... value) { std::apply([&](auto&... map) { (visit(map, value), ...); }, maps); },
            GetValues(parameters));
    }

    std::uint64_t currentFrom = 0;
    Parameters current;
    decltype(MakeChangeMaps(GetValues(std::declval<Parameters&>()))) maps;
};
} // namespace Verifier

namespace boost::serialization
{
void serialize(misc::qdBOBoostArchive& archive, Verifier::StoredParameterList& list, unsigned int version);
void serialize(misc::qdBIBoostArchive& archive, Verifier::StoredParameterList& list, unsigned int version);
} // namespace boost::serialization
