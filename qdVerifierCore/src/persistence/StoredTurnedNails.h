#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/persistence/StoredNail.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredValues.h"

#include <boost/serialization/collection_size_type.hpp>
#include <boost/serialization/item_version_type.hpp>

#include <memory>

/// Files of others can have the nails of a turned stock a second time, in the half-plane beside its axis. This engine
/// only reads them.
namespace Verifier
{
struct StoredNailPointers
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        boost::serialization::collection_size_type count(nails.size());
        boost::serialization::item_version_type itemVersion(0);
        SerializeAll(archive, count, itemVersion);
        for (std::size_t i = 0; i < count; ++i)
            if constexpr (Archive::is_saving::value)
            {
                const StoredNail* const nail = nails[i].get();
                archive << nail;
            }
            else
                nails.push_back(static_cast<qdVerifierBIArchive&>(archive).template LoadUnique<StoredNail>());
    }

    std::vector<std::unique_ptr<StoredNail>> nails; ///< none for an empty one
};

/// Nails side by side, on an axis.
struct StoredNailRow
{
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    struct Axis
    {
        auto GetFields() { return std::tie(scaling, origin); }

        Scaling scaling;
        StoredOrigin origin;
    };

    struct FullNail
    {
        auto GetFields() { return std::tie(low, high); }

        float low = 0;
        float high = 0;
    };

    auto GetFields() { return std::tie(axis, fullNail, pointers); }

    Axis axis;
    FullNail fullNail;
    StoredNailPointers pointers;
};

struct StoredTurnedNails
{
    auto GetFields() { return std::tie(radial, axial); }

    /// Throws when the nails make no sense.
    SI::qdvRevolvedRegion GetRegion() const;

    StoredNailRow radial; ///< by their places on the turning axis
    StoredNailRow axial;  ///< by their distances from it
};
} // namespace Verifier

namespace boost::serialization
{
template <class Archive>
void save_construct_data(Archive& archive, const Verifier::StoredTurnedNails* nails, unsigned int)
{
    const Verifier::StoredOrigin origin;
    archive << nails->radial.axis.scaling << nails->axial.axis.scaling << origin << origin;
}

template <class Archive>
void load_construct_data(Archive& archive, Verifier::StoredTurnedNails* nails, unsigned int)
{
    Verifier::StoredNailRow::Scaling unused;
    Verifier::StoredOrigin origin;
    archive >> unused >> unused >> origin >> origin;
    new (nails) Verifier::StoredTurnedNails();
}
} // namespace boost::serialization
