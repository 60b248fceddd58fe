#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

namespace Verifier
{
/// Keeps the moves of a long simulation in temporary files, so that they needn't all be in memory: the system writes
/// them there and reads back those that somebody looks at. The files have no names any more and go with their last
/// move.
class MoveCache
{
public:
    MoveCache() = default;
    MoveCache(MoveCache&&) = default;
    MoveCache& operator=(MoveCache&&) = default;

    // A copy may serve another thread, so it begins a file of its own.
    MoveCache(const MoveCache&) {}
    MoveCache& operator=(const MoveCache&) { return *this = MoveCache(); }

    /// Returns the copy. Throws when the folder takes no file, or the disk has no room for it.
    boost::intrusive_ptr<qdvToolMove> Add(const boost::intrusive_ptr<qdvToolMove>& move);

private:
    class File;

    std::byte* Allocate(std::size_t size);

    boost::intrusive_ptr<lang::RefCounter> m_file; ///< takes the next moves
};
} // namespace Verifier
