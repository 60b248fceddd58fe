/*
 * Turns the registry of the collision checker into a form that can be stored, and back. Saving
 * builds StoredCollisionMeshes from a registry, and Restore makes a registry from what was loaded,
 * with the same ids and the same nextId. The safety distances change their shape on the way: a
 * list in the registry, a map from distance to place in the file.
 */
#pragma once

#include "qdVerifierCore/src/collision/qdvMeshCollisionChecker.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"

#include <boost/serialization/map.hpp>

namespace Verifier
{
struct StoredCollisionMesh
{
    /// Of equal distances only the first one is stored. The others never count, but have places, too.
    std::vector<float> ListSafetyDistances() const
    {
        constexpr std::uint64_t kMostPlaces = 1 << 16; // a damaged file may name any
        // Sorted by place, since the stored map runs from the largest distance to the smallest.
        std::map<std::uint64_t, float> byPlace;
        for (const auto& [distance, place] : safetyDistances)
            if (place < kMostPlaces)
                byPlace.emplace(place, distance);
        std::vector<float> distances;
        for (const auto& [place, distance] : byPlace)
        {
            // Fills the gaps with the distance before, or with the first one found if the list is
            // still empty. The list 5, 3, 5, 2 is stored as 5 at 0, 3 at 1 and 2 at 3, and comes
            // back as 5, 3, 3, 2. Places ascend, so this never shortens the list.
            distances.resize(place, distances.empty() ? distance : distances.back());
            distances.push_back(distance);
        }
        return distances;
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // Meshes of version 0 don't tell whether they are enabled and keep the default, true.
        SerializeAll(archive, mesh, safetyDistances, placement, When(version >= 1, isEnabled));
    }

    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
    std::map<float, std::uint64_t, std::greater<float>> safetyDistances; ///< with their places in the host's list
    MATH::Frame<float> placement;
    bool isEnabled = true;
};

struct StoredCollisionMeshes
{
    StoredCollisionMeshes() = default;
    explicit StoredCollisionMeshes(const qdvMeshCollisionChecker::Registry& registry) : nextId(registry.nextId)
    {
        for (const auto& [id, entry] : registry.meshes)
        {
            const auto stored = misc::MakeAutoPointer<StoredCollisionMesh>(
                StoredCollisionMesh{entry.mesh, {}, entry.placement, entry.isEnabled});
            // emplace leaves an existing entry alone, so of equal distances the lowest place
            // stays.
            for (std::size_t place = 0; place < entry.safetyDistances.size(); ++place)
                stored->safetyDistances.emplace(entry.safetyDistances[place], place);
            meshes.emplace(id, stored);
        }
    }

    auto GetFields() { return std::tie(nextId, meshes); }

    qdvMeshCollisionChecker::Registry Restore() const
    {
        qdvMeshCollisionChecker::Registry registry{nextId};
        for (const auto& [id, stored] : meshes)
            registry.meshes[id] = {stored->mesh, stored->ListSafetyDistances(), stored->placement, stored->isEnabled};
        return registry;
    }

    std::int32_t nextId = 1;
    std::map<std::int32_t, misc::qdAutoPointer<StoredCollisionMesh>> meshes;
};
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredCollisionMesh, 1)
