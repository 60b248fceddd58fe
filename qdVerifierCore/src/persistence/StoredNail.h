#pragma once

#include "qdVerifierCore/src/persistence/StoredNails.h"
#include "qdVerifierCore/src/workpiece/qdvNail.h"

#include <boost/serialization/vector.hpp>
#include <boost/serialization/version.hpp>

#include <algorithm>
#include <vector>

namespace Verifier
{
struct StoredNailPoint
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        if constexpr (Archive::is_saving::value)
        {
            NailPointWriter writer(archive);
            writer.WritePoint(point);
            writer.Flush();
        }
        else
            point = ReadNailPoint(archive);
    }

    qdvSurfaceElement point;
};

/// A nail that stands by itself.
struct StoredNail
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& points;
    }

    std::vector<StoredNailPoint> points;
};

/// Files have a place for other coordinates, which no stock uses.
struct StoredOrigin
{
    template <class Archive>
    void serialize(Archive&, unsigned int)
    {
    }
};

/// Throws for a nail that no stock can have.
inline void CheckNail(const qdvNail& nail)
{
    if (nail.size() % 2 != 0 || !std::ranges::is_sorted(nail, {}, &qdvSurfaceElement::height))
        ThrowUnknownFormat();
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredNailPoint, 13)
BOOST_CLASS_VERSION(Verifier::StoredNail, 13)
