#pragma once

#include "qdVerifierCore/src/persistence/StoredGrid.h"
#include "qdVerifierCore/src/persistence/StoredNail.h"
#include "qdVerifierCore/src/workpiece/NailFieldRestore.h"

#include <boost/serialization/version.hpp>

#include <map>
#include <memory>

namespace Verifier
{
class qdvListSurface;
struct StoredBoard;

/// How a nail was, or what happened to it.
struct StoredNailChange
{
    enum Kind : std::int32_t
    {
        WholeNail,
        OneCut
    };

    /// Of a cut that took away the material from `low` to `high`.
    enum Effect : std::int32_t
    {
        RaisedStart, ///< of an interval that began at `low`
        LoweredEnd,  ///< of one that ended at `high`
        TookInterval,
        SplitInterval
    };

    std::int32_t i = 0;
    std::int32_t j = 0;
    std::int32_t kind = WholeNail;
    std::shared_ptr<StoredNail> nail;
    std::int32_t effect = 0;
    float low = 0;
    float high = 0;
    StoredVertexData lowData;
    StoredVertexData highData;
};
using StoredNailChanges = std::vector<StoredNailChange>;

/// The restore points of a board, each with what happened until the next one.
struct StoredNailHistory
{
    const StoredBoard* board = nullptr; ///< when it is saved
    std::map<std::int64_t, StoredNailChanges> points;
};

/// A board of nails, which loading keeps until the stock can be built.
struct StoredBoard
{
    StoredBoard() = default;
    StoredBoard(qdvListSurface& surface, bool savesRestorePoints);

    /// Into a board with the same grid.
    void RestoreTo(qdvListSurface& surface);

    StoredGrid grid;
    float base = 0;
    float length = 0;
    const qdvListSurface* saved = nullptr;
    StoredNail full; ///< what uncut nails show
    StoredNail empty;
    std::shared_ptr<StoredNailHistory> history;
    qdvNail fullNail;
    std::vector<qdvNail> nails;
    std::vector<NailFieldRestore::Interval> restorePoints; ///< as they were loaded
};
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredBoard, Verifier::kNailVersion)

namespace boost::serialization
{
void serialize(misc::qdBOBoostArchive& archive, Verifier::StoredBoard& board, unsigned int version);
void serialize(misc::qdBIBoostArchive& archive, Verifier::StoredBoard& board, unsigned int version);
} // namespace boost::serialization
