/*
 * Carries nails and single surface descriptions through the archives, including the layouts of
 * older class versions. A StoredNail copies the points of a qdvNail into StoredNailPoint objects,
 * and GetNail turns them back after loading. Saving a point goes through NailPointWriter in the
 * present layout, while loading branches on the stored class version in LoadNailPoint. The classes
 * with a version share one number, kNailVersion.
 */
#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/persistence/StoredNails.h"
#include "qdVerifierCore/src/persistence/StoredValues.h"

#include <boost/serialization/vector.hpp>
#include <boost/serialization/version.hpp>

#include <algorithm>
#include <vector>

namespace Verifier
{
struct StoredVertexId
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        std::uint64_t unused = 0;
        if (version < 2)
            archive& unused;
    }
};

/// What is known of the surface at a point, where it doesn't belong to a nail.
struct StoredVertexData
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        archive& data.normal;
        if constexpr (Archive::is_loading::value)
            if (constexpr unsigned int kFirstOfThisForm = 12; version < kFirstOfThisForm)
                return ReadOldVertexData(archive, version, data);
        // Flags and deviation stand in the file twice. Saving fills the repeats from `data`;
        // loading reads them and drops them.
        std::uint32_t flagsAgain = data.flags;
        // The step through 32 bits leaves the upper half zero, so -1 is written as 4294967295.
        auto deviationAgain = static_cast<std::uint64_t>(static_cast<std::uint32_t>(data.gougeExcess));
        SerializeAll(archive, misc::AsLong(data.moveWord), data.chunkId, data.flags, data.gougeExcess);
        // The flags must have gone through the archive before this, because on loading the bit
        // just read tells whether the value follows.
        if (data.flags & qdvVertexData::FlagExtraValue)
            archive& data.extraValue;
        archive& flagsAgain;
        if (flagsAgain & qdvVertexData::FlagExtraValue)
            archive& deviationAgain;
    }

    qdvVertexData data;
};

/// A point of any version. The oldest ones consist of objects.
inline qdvSurfaceElement LoadNailPoint(misc::qdBIBoostArchive& archive, unsigned int version)
{
    constexpr unsigned int kFirstInOnePiece = 3;
    constexpr std::uint32_t kFirstFileWithIds = 494;
    if (version >= kFirstInOnePiece)
        return ReadNailPoint(archive, version);
    qdvSurfaceElement point;
    StoredVertexData surface;
    archive >> point.height >> surface;
    CheckStored(std::isfinite(point.height));
    point.data = surface.data;
    // Version 2 has two endings, which only the version of the whole archive tells apart: from 494
    // on an id object follows, before that a plain 32-bit number, as in version 0.
    if (version == 1 || (version == 2 && archive.GetVersion() >= kFirstFileWithIds))
    {
        StoredVertexId id;
        archive >> id;
    }
    else
    {
        std::int32_t unused = 0;
        archive >> unused;
    }
    return point;
}

struct StoredNailPoint
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if constexpr (Archive::is_saving::value)
        {
            NailPointWriter writer(archive);
            writer.WritePoint(point);
            // The writer only buffers, so without this the point would never reach the archive.
            writer.Flush();
        }
        else
            point = LoadNailPoint(archive, version);
    }

    qdvSurfaceElement point;
};

/// A nail that stands by itself.
struct StoredNail
{
    StoredNail() = default;
    explicit StoredNail(const qdvNail& nail)
    {
        for (const qdvSurfaceElement& point : nail)
            points.push_back({point});
    }

    auto GetFields() { return std::tie(points); }

    qdvNail GetNail() const
    {
        qdvNail nail;
        for (const StoredNailPoint& stored : points)
            nail.push_back(stored.point);
        return nail;
    }

    std::vector<StoredNailPoint> points;
};

/// Files have a place for other coordinates, which no stock uses.
struct StoredOrigin
{
    static std::tuple<> GetFields() { return {}; }
};

/// An empty nail that knows what has taken its last material.
inline qdvNail MakeEmptiedNail(const qdvVertexData& lastCut)
{
    qdvNail nail{qdvSurfaceElement()};
    nail.clear();
    nail.SetLastCut(lastCut);
    return nail;
}

/// Throws for a nail that no stock can have.
inline void CheckNail(const qdvNail& nail)
{
    // Points pair up as start and end of an interval, hence the even count. Equal heights pass:
    // {0, 5, 5, 9} is accepted, {0, 5, 4, 9} throws.
    CheckStored(nail.size() % 2 == 0 && std::ranges::is_sorted(nail, {}, &qdvSurfaceElement::height));
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredVertexId, Verifier::kNailVersion)
BOOST_CLASS_VERSION(Verifier::StoredVertexData, Verifier::kNailVersion)
BOOST_CLASS_VERSION(Verifier::StoredNailPoint, Verifier::kNailVersion)
BOOST_CLASS_VERSION(Verifier::StoredNail, Verifier::kNailVersion)
