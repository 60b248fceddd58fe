#pragma once

#include "qdVerifierCore/src/nails/NailFieldRestore.h"
#include "qdVerifierCore/src/persistence/StoredNail.h"

#include <map>
#include <memory>
#include <vector>

namespace Verifier
{
struct StoredBoard;
struct StoredGrid;

/// How a nail was, or what happened to it.
struct StoredNailChange
{
    enum Kind : std::int32_t
    {
        WholeNail,
        OneCut
    };

    /// One that took away the material from `low` to `high`.
    struct Cut
    {
        enum Effect : std::int32_t
        {
            RaisedStart, ///< of an interval that began at `low`
            LoweredEnd,  ///< of one that ended at `high`
            TookInterval,
            SplitInterval
        };

        std::int32_t effect = 0;
        float low = 0;
        float high = 0;
        StoredVertexData lowData;
        StoredVertexData highData;
    };

    std::int32_t i = 0;
    std::int32_t j = 0;
    std::int32_t kind = WholeNail;
    bool hasNail = false;
    qdvNail nail;
    std::unique_ptr<Cut> cut;
};

/// The changes between two restore points, in their order. There can be one for every nail of a stock.
struct StoredNailChanges
{
    const NailFieldRestore::Difference* saved = nullptr;
    std::size_t rowLength = 1; ///< of the saved nails
    std::vector<StoredNailChange> loaded;
};

/// The restore points of a board, each with what happened until the next one.
struct StoredNailHistory
{
    /// Finds how the nails were at every restore point. None when they can't be found: older versions didn't write down
    /// every change.
    std::vector<NailFieldRestore::Interval> Read(
        const StoredGrid& grid, const std::vector<qdvNail>& nails, const qdvNail& fullNail);

    const StoredBoard* board = nullptr; ///< when it is saved
    std::map<std::int64_t, StoredNailChanges> points;
};
} // namespace Verifier

namespace boost::serialization
{
void serialize(misc::qdBOBoostArchive& archive, Verifier::StoredNailHistory& history, unsigned int version);
void serialize(misc::qdBIBoostArchive& archive, Verifier::StoredNailHistory& history, unsigned int version);
} // namespace boost::serialization
