#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/persistence/StoredGrid.h"
#include "qdVerifierCore/src/persistence/StoredNailHistory.h"

#include <boost/serialization/version.hpp>

#include <memory>

namespace Verifier
{
/// What a board is worth in the host's display. A height field has as many as three.
constexpr std::uint64_t kBoardSteps = 300;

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
