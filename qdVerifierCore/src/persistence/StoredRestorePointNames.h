#pragma once

#include "qdVerifierCore/src/persistence/SerializeAll.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/state/SimulationRestore.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

#include <boost/serialization/map.hpp>
#include <boost/serialization/version.hpp>

namespace Verifier
{
/// How the host knows the restore points, and which one is the present one.
struct StoredRestorePointNames
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version < 2)
            LoadOldTimes(archive, version);
        else
            SerializeAll(archive, points.identifiers, points.currentTime);
    }

    /// The oldest don't tell which is the present one.
    template <class Archive>
    void LoadOldTimes(Archive& archive, unsigned int version)
    {
        std::map<std::int32_t, misc::qdstring> identifiers;
        archive& identifiers;
        std::int32_t time = identifiers.empty() ? -1 : identifiers.rbegin()->first;
        if (version == 1)
            archive& time;
        points.identifiers.insert(identifiers.begin(), identifiers.end());
        points.currentTime = time;
    }

    /// Throws when the next point couldn't be later than all.
    void CheckFor(const qdvSimulationList& simulation) const
    {
        constexpr std::int64_t kMostPoints = 1ll << 48;
        const auto times = simulation.GetMoveList().GetPastRestoreTimes();
        CheckStored(points.currentTime >= -1 && points.currentTime <= kMostPoints &&
                    (times.empty() || times.back() <= points.currentTime));
    }

    SimulationRestore::Points points;
};
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredRestorePointNames, 2)
