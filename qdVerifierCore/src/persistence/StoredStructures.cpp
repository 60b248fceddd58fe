#include "qdVerifierCore/src/persistence/StoredStructures.h"

#include "qdVerifierCore/src/persistence/StoredValues.h"
#include "qdVerifierCore/src/simulation/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <boost/serialization/version.hpp>

#include <map>

namespace Verifier
{
namespace
{
using Structures = qdvInterleavedCommonIntersectionStructures;

constexpr std::int32_t kUndivided = 1;

/// A hash table: a count, and then the entries. The same state always gives the same file.
template <class Table>
struct StoredTable
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        std::uint64_t count = table.size();
        archive& count;
        if constexpr (Archive::is_saving::value)
            for (const auto& [key, value] : std::map(table.begin(), table.end()))
                archive << key << value;
        else
            for (; count > 0; --count)
            {
                typename Table::key_type key;
                typename Table::mapped_type value;
                archive >> key >> value;
                table.insert_or_assign(key, value);
            }
    }

    Table& table;
};

/// Files also name the entries that are new to other slices. After loading all are.
struct StoredNewKeys
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        std::uint64_t count = 0;
        archive& count;
        if (count != 0)
            ThrowUnknownFormat();
    }
};

struct StoredPositions
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        StoredTable<decltype(structures.lastElementFrames)> frames{structures.lastElementFrames};
        StoredNewKeys newKeys;
        SerializeAll(archive, frames, newKeys);
    }

    Structures& structures;
};

struct StoredSplitter
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        qdvRapidMoveSplitter::State state = structures.rapidMoveSplitter.GetState();
        StoredTable<decltype(state.chains)> chains{state.chains};
        StoredTable<decltype(state.cutEnds)> cutEnds{state.cutEnds};
        StoredNewKeys newChains;
        StoredNewKeys newCutEnds;
        SerializeAll(archive, chains, newChains, cutEnds, newCutEnds);
        structures.rapidMoveSplitter.SetState(std::move(state));
    }

    Structures& structures;
};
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
} // namespace boost::serialization

namespace Verifier
{
void SaveIntersectionStructures(qdVerifierBOArchive& archive, qdvWorkpiece& workpiece)
{
    workpiece.PrepareForDivisionCount(kUndivided);
    Structures& structures = workpiece.GetCommonIntersectionStructures().GetStructures({});
    const StoredPositions positions{structures};
    const StoredSplitter splitter{structures};
    archive << kUndivided << positions << splitter;
}

void LoadIntersectionStructures(qdVerifierBIArchive& archive, qdvWorkpiece& workpiece)
{
    std::int32_t count = 0;
    archive >> count;
    if (count != kUndivided)
        ThrowUnknownFormat();
    workpiece.PrepareForDivisionCount(kUndivided);
    Structures& structures = workpiece.GetCommonIntersectionStructures().GetStructures({});
    StoredPositions positions{structures};
    StoredSplitter splitter{structures};
    archive >> positions >> splitter;
}
} // namespace Verifier
