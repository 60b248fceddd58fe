#pragma once

#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredEvents.h"
#include "qdVerifierCore/src/persistence/StoredMoves.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredRestorePoints.h"
#include "qdVerifierCore/src/persistence/StoredTool.h"

#include <boost/serialization/level.hpp>
#include <boost/serialization/tracking.hpp>
#include <boost/serialization/vector.hpp>

/// The moves, tools and events of a simulation, each list with its restore points.
namespace Verifier
{
/// What the moves are worth in the host's display: when they are written, when they are read, and when the simulation
/// is made of them.
constexpr std::uint64_t kMoveSteps = 50;

/// A pointer to a move, which has no frame of its own in a file.
struct StoredMove
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeShared(archive, move);
    }

    boost::intrusive_ptr<qdvToolMove> move;
};

/// The same with a frame.
struct StoredMoveHandle
{
    auto GetFields() { return std::tie(move); }

    StoredMove move;
};

/// Moves that lie on the disk can't be saved from there. Files have a place for them all the same.
struct StoredMoveCache
{
    template <class Archive>
    void serialize(Archive&, unsigned int)
    {
        misc::ThrowException("Verifier::MoveCache::load: Serialization of move cache is not implemented yet.");
    }
};

struct StoredMoveList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version == 0)
            archive& moves;
        else
            SerializeCounted(archive);
        CheckStored(std::ranges::all_of(moves, [](const StoredMove& stored) { return stored.move != nullptr; }));
        if (version == 0)
            return;

        std::vector<std::int32_t> numbers;
        const StoredMoveCache* noCache = nullptr;
        bool flag = false;
        archive& numbers;
        restorePoints.Serialize(archive, version >= 2, version >= 3);
        SerializeAll(archive, noCache, flag);
    }

    template <class Archive>
    void SerializeCounted(Archive& archive)
    {
        auto count = static_cast<std::int32_t>(moves.size());
        archive& count;
        ProgressSection progress(archive, std::max(count, 0), kMoveSteps);
        for (std::int32_t i = 0; i < count; ++i)
        {
            if (Archive::is_loading::value)
                moves.emplace_back();
            archive& moves[i];
            progress.Step();
        }
    }

    std::vector<StoredMove> moves;
    StoredRestorePoints<std::int32_t, std::vector<StoredMoveHandle>> restorePoints;
};

/// With restore points since that version, and in their present form since the next one.
template <class Item, unsigned int firstWithRestorePoints>
struct StoredList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        archive& items;
        restorePoints.Serialize(archive, version >= firstWithRestorePoints, version > firstWithRestorePoints);
    }

    std::vector<Item> items;
    StoredRestorePoints<std::int32_t, std::vector<Item>> restorePoints;
};

using StoredToolList = StoredList<misc::qdAutoPointer<StoredTool>, 1>;

struct StoredEvent
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& moveIndex;
        if constexpr (Archive::is_saving::value)
            SaveEvent(static_cast<qdVerifierBOArchive&>(archive), event);
        else
            event = LoadEvent(static_cast<qdVerifierBIArchive&>(archive));
    }

    std::uint64_t moveIndex = 0;
    SimulationEventPointer event;
};

using StoredEventList = StoredList<StoredEvent, 2>;
} // namespace Verifier

BOOST_CLASS_IMPLEMENTATION(Verifier::StoredMove, boost::serialization::object_serializable)
BOOST_CLASS_TRACKING(Verifier::StoredMove, boost::serialization::track_never)
BOOST_CLASS_VERSION(Verifier::StoredMoveList, 3)
BOOST_CLASS_VERSION(Verifier::StoredToolList, 2)
BOOST_CLASS_VERSION(Verifier::StoredEventList, 3)
