/*
 * Saves and loads what intersection carries from move to move: the last frames of tool elements
 * and the state of the rapid move splitter. The file has room for several slices of a workpiece,
 * but saving writes a single undivided one of each kind. Slices of scratch data follow, one for
 * the stock and, in the extended model, one for each board; loading reads them only to get past
 * them. Both directions must therefore keep the same sequence. The spindle isn't stored here:
 * RestoreSpindle derives it from the last move or from the stock.
 */
#include "qdVerifierCore/src/persistence/StoredStructures.h"

#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/persistence/StoredBoard.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredReference.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <boost/serialization/vector.hpp>
#include <boost/serialization/version.hpp>

#include <map>

namespace Verifier
{
namespace
{
using Structures = qdvInterleavedCommonIntersectionStructures;

constexpr std::int32_t kUndivided = 1;

/// A hash table: a count, and then the entries. The same state always gives the same file.
template <class Table, class StoredKey = typename Table::key_type>
struct StoredTable
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        // Serves both directions: saving writes the size of the table, loading overwrites it with
        // the count from the file.
        std::uint64_t count = table.size();
        archive& count;
        // The ordered map gives the entries a fixed sequence, which a hash table doesn't have.
        // Keys therefore need an operator<.
        if constexpr (Archive::is_saving::value)
            for (const auto& [key, value] : std::map(table.begin(), table.end()))
                archive << StoredKey(key) << value;
        else
            for (; count > 0; --count)
            {
                StoredKey key;
                typename Table::mapped_type value;
                archive >> key >> value;
                // If a key comes twice, the later entry wins. A StoredPositionKey is cut down to
                // its base class here.
                table.insert_or_assign(key, value);
            }
    }

    Table table;
};

/// Files also name the entries that are new to other slices. After loading all are.
template <class Key>
struct StoredNewKeys
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        // Saving writes this zero and no keys. Loading replaces it with the count from the file
        // and reads that many keys to move the archive on, then forgets them.
        std::uint64_t count = 0;
        archive& count;
        for (Key key; count > 0; --count)
            archive& key;
    }
};

using ElementKey = Structures::ElementKey;
// Has the same two fields as ElementKey, but is a class of its own to the archive.
struct StoredPositionKey : ElementKey
{
    StoredPositionKey() = default;
    explicit StoredPositionKey(const ElementKey& key) : ElementKey(key) {}

    auto GetFields() { return std::tie(m_elementId, m_noMaterial); }
};

struct StoredPositions
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        StoredNewKeys<StoredPositionKey> newKeys;
        SerializeAll(archive, frames, newKeys);
    }

    StoredTable<decltype(Structures::lastElementFrames), StoredPositionKey> frames;
};

struct StoredSplitter
{
    using State = qdvRapidMoveSplitter::State;

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        StoredNewKeys<ElementKey> newChains;
        StoredNewKeys<qdvToolElementId> newCutEnds;
        StoredTable<std::unordered_map<ElementKey, qdvToolTrace::Vector, qdvRapidMoveSplitter::KeyHasher>> oldCutEnds;
        // Version 0 had its cut ends under another kind of key. They are read and dropped, so
        // `cutEnds` stays empty; `newChains` is used a second time there because its keys have the
        // fitting type.
        SerializeAll(archive, chains, newChains, When(version >= 1, cutEnds, newCutEnds),
            When(version < 1, oldCutEnds, newChains));
    }

    StoredTable<decltype(State::chains)> chains;
    StoredTable<decltype(State::cutEnds)> cutEnds;
};

/// Every slice of a stock or board has data of each kind.
struct StoredSlice
{
    auto GetFields() { return std::tie(count, number); }

    std::int32_t count = kUndivided;
    std::int32_t number = 0;
};

/// What goes on from move to move.
struct CommonSlice
{
    auto GetFields() { return std::tie(positions, splitter); }

    // Not among the fields: save_construct_data writes it ahead of the slice. After loading it is
    // null, because the reference is skipped.
    const qdvWorkpiece* owner = nullptr;
    StoredPositions positions;
    StoredSplitter splitter;
};

/// Scratch data, of which only the owner is named.
template <class Model, class Owner>
struct ScratchSlice
{
    // `Model` appears in no member. It keeps FieldSlice and ExtendedSlice apart as types, although
    // their owners have the same type.
    static std::tuple<> GetFields() { return {}; }

    const Owner* owner = nullptr;
};
using FieldSlice = ScratchSlice<qdvFieldWorkpiece, qdvWorkpiece>;
using ExtendedSlice = ScratchSlice<qdvExtFieldWorkpiece, qdvWorkpiece>;
using BoardSlice = ScratchSlice<StoredBoard, StoredBoard>;

template <class Slice>
struct StoredSlicePointer
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeShared(archive, slice);
    }

    std::shared_ptr<Slice> slice;
};

template <class Slice>
struct StoredSlices
{
    auto GetFields() { return std::tie(count, slices); }

    std::int32_t count = kUndivided;
    std::vector<StoredSlicePointer<Slice>> slices;
};

template <class Slice>
struct StoredStructures
{
    StoredStructures() = default;
    // Puts a copy of the slice on the heap, where its address stays the same even when this object
    // is moved.
    explicit StoredStructures(const Slice& slice) : slices{kUndivided, {{std::make_shared<Slice>(slice)}}} {}

    auto GetFields() { return std::tie(slices); }

    StoredSlices<Slice> slices;
};

Structures& GetUndivided(qdvWorkpiece& workpiece)
{
    // Has to come first, since the structures found next are used without a null check.
    PrepareStock(workpiece, kUndivided);
    return FindCommonStructures(workpiece)->GetStructures({});
}
} // namespace
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredSplitter, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvToolElementId& id, unsigned int)
{
    SerializeAll(archive, id.toolIndex, id.elementIndex);
}

template <class Archive>
void serialize(Archive& archive, qdvRapidMoveSplitter::ElementKey& key, unsigned int)
{
    SerializeAll(archive, key.m_elementId, key.m_noMaterial);
}

template <class Archive>
void serialize(Archive& archive, qdvRapidMoveSplitter::State::Chain& chain, unsigned int)
{
    SerializeAll(archive, chain.distance, chain.endPoint);
}

/// The owner of a slice and its place are told before the slice itself.
template <class Archive, class Slice>
requires requires(Slice& slice)
{
    slice.owner;
}
// Boost calls this ahead of an object that it saves through a pointer. The constraint limits it to
// types with an owner; others keep Boost's default.
void save_construct_data(Archive& archive, const Slice* slice, unsigned int)
{
    // The default StoredSlice says that this is number 0 of 1.
    archive << slice->owner << StoredSlice();
}

template <class Archive, class Slice>
requires requires(Slice& slice)
{
    slice.owner;
}
void load_construct_data(Archive& archive, Slice* slice, unsigned int)
{
    StoredSlice unused;
    // Reads the owner and the place in the order in which save_construct_data writes them, and
    // uses neither.
    SkipReference(archive);
    archive >> unused;
    // Boost hands over raw memory, so the slice must be constructed in place before its fields are
    // read.
    new (slice) Slice();
}
} // namespace boost::serialization

namespace Verifier
{
void SaveIntersectionStructures(qdVerifierBOArchive& archive, qdvWorkpiece& workpiece)
{
    const Structures& structures = GetUndivided(workpiece);
    const qdvRapidMoveSplitter::State& splitter = structures.rapidMoveSplitter.GetState();
    archive << kUndivided
            << StoredStructures(
                   CommonSlice{&workpiece, {{structures.lastElementFrames}}, {{splitter.chains}, {splitter.cutEnds}}});
    if (!workpiece.IsExtendedModel())
    {
        archive << StoredStructures(FieldSlice{&workpiece});
        return;
    }
    archive << StoredStructures(ExtendedSlice{&workpiece});
    std::vector<StoredStructures<BoardSlice>> boards; // archives know objects by their addresses
    // All boards are made before the first is written. A temporary in each turn of the loop could
    // get the address of the one before, and the archive would take it for the same object. Each
    // board must already be in `archive.boards`.
    for (const qdvBoard* const board : workpiece.GetBoards())
        boards.emplace_back(BoardSlice{archive.boards.at(board).get()});
    for (const StoredStructures<BoardSlice>& board : boards)
        archive << board;
}

void LoadIntersectionStructures(qdVerifierBIArchive& archive, qdvWorkpiece& workpiece)
{
    std::int32_t count = 0;
    StoredStructures<CommonSlice> common;
    archive >> count >> common;
    if (!workpiece.IsExtendedModel())
    {
        StoredStructures<FieldSlice> unused;
        archive >> unused;
    }
    else
    {
        StoredStructures<ExtendedSlice> unused;
        archive >> unused;
        // The file doesn't tell here how many boards follow, so the workpiece must have its boards
        // by now.
        for ([[maybe_unused]] const qdvBoard* const board : workpiece.GetBoards())
        {
            StoredStructures<BoardSlice> unusedToo;
            archive >> unusedToo;
        }
    }

    // All slices have seen the same moves.
    if (common.slices.slices.empty() || !common.slices.slices.front().slice)
        return;
    // From a file with four slices the tables of the first are taken. Without any slice the
    // function has returned, and the structures stay as they were.
    CommonSlice& slice = *common.slices.slices.front().slice;
    Structures& structures = GetUndivided(workpiece);
    structures.lastElementFrames = std::move(slice.positions.frames.table);
    structures.rapidMoveSplitter.SetState(
        {std::move(slice.splitter.chains.table), std::move(slice.splitter.cutEnds.table)});
}

void RestoreSpindle(const qdvSimulationList& simulation, qdvWorkpiece& workpiece)
{
    const qdvMoveList& moves = simulation.GetMoveList();
    if (moves.IsEmpty()) // without a history the stock tells
    {
        // If the last change wasn't turning, the spindle is left alone.
        if (const qdvTurningSpindleState& state = workpiece.GetSpindleState(); state.WasLastChangeTurning())
            GetUndivided(workpiece).spindle = {.mode = qdvMoveMode::Turning, .stockAxis = state.GetTurningAxis()};
        return;
    }
    // The index is valid because an empty list has returned above. The simulation must be complete
    // by now, with the tool and behavior of its last move.
    const auto [move, tool, behavior, tracked, number] = simulation.GetMove(moves.GetCount() - 1);
    GetUndivided(workpiece).spindle =
        FindMoveSpindle(move.GetTrace(), move.GetParameters(), tool, behavior, workpiece, tracked.rotaryAxis, {});
}
} // namespace Verifier
