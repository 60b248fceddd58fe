/*
 * Places a move and its trace side by side in a temporary file that serves as memory. Add asks
 * Allocate for the room, which takes it from the current file or begins a new one when that is
 * full. Each copy holds a reference to its file, so a full file lives on after the cache has let
 * go of it.
 */
#include "qdVerifierCore/src/tooltraces/MoveCache.h"

#include "foundation/files/qdFileFunctions.h"
#include "foundation/files/qdPaths.h"
#include "foundation/streams/qdFileAccess.h"
#include "platform/qdFileMemory.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
/// Fills from its begin.
class MoveCache::File : public lang::RefCounter
{
public:
    /// Throws when the folder takes no file, or the disk has no room for it.
    static boost::intrusive_ptr<File> Create(const misc::qdstring& folder, std::size_t size)
    {
        const misc::qdstring path = misc::CreateUniqueFile(folder, ".tmp", "qdVerifierCache");
        boost::intrusive_ptr<File> file(new File(path, size));
        // Deleting the file may change the system's last failure, so it is read first.
        const misc::qdException reason = misc::GetSystemFailure();
        misc::DeleteFile(path);
        if (!file->m_memory.Get())
            throw misc::qdException(0, "Verifier::MoveCache: No room for moves in " + folder, &reason);
        return file;
    }

    /// Null when the rest is too small.
    std::byte* Take(std::size_t size)
    {
        // Subtracting keeps the check from overflowing, as m_used never exceeds the size.
        if (size > m_memory.GetSize() - m_used)
            return nullptr;
        std::byte* const begin = m_memory.Get() + m_used;
        m_used += size;
        return begin;
    }

private:
    File(const misc::qdstring& path, std::size_t size) : m_memory(misc::ToPath(path).c_str(), size) {}

    platform::qdFileMemory m_memory;
    std::size_t m_used = 0;
};

boost::intrusive_ptr<qdvToolMove> MoveCache::Add(const boost::intrusive_ptr<qdvToolMove>& move)
{
    using Move = boost::intrusive_ptr<qdvToolMove>;
    // A helix of no more exact kind can't be copied by its own type, so the caller's move itself
    // comes back.
    return VisitToolTrace(
        move->GetTrace(),
        [&]<class Trace>(const Trace& own) -> Move
        {
            // The trace follows the move without a gap, and the next move follows the trace, so
            // each size must be a multiple of the other's alignment.
            static_assert(sizeof(qdvToolMove) % alignof(Trace) == 0 && sizeof(Trace) % alignof(qdvToolMove) == 0);
            std::byte* const place = Allocate(sizeof(qdvToolMove) + sizeof(Trace));
            const Move copy(::new (place) qdvToolMove);
            copy->m_file = m_file;
            copy->m_trace.reset(::new (place + sizeof(qdvToolMove)) Trace(own));
            copy->m_parameters = move->m_parameters;
            copy->m_state = move->m_state;
            copy->m_removedVolume = move->m_removedVolume;
            return copy;
        },
        [&](const qdvHelixToolTrace&) { return move; });
}

std::byte* MoveCache::Allocate(std::size_t size)
{
    if (m_file)
        if (std::byte* const place = static_cast<File&>(*m_file).Take(size))
            return place;

    constexpr int kFewestMoves = 16;
    constexpr int kMostMoves = 1 << 24;
    // The setting is clamped before the size is worked out: 5 becomes 16 moves. Each is counted
    // with a straight trace, so larger traces fill the file sooner.
    const std::size_t moveCount = std::clamp(qdDebugSettings::GetMoveCachePageSize(), kFewestMoves, kMostMoves);
    const misc::qdstring folder = qdDebugSettings::GetMoveCacheTempFolder();
    const auto file = File::Create(folder.empty() ? misc::GetTempFolder() : folder,
        moveCount * (sizeof(qdvToolMove) + sizeof(qdvGeneralLinearToolTrace)));
    m_file = file;
    return file->Take(size);
}
} // namespace Verifier
