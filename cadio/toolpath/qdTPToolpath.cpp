/*
 * Keeps notes by the address of the move: GetNotes makes an entry on first use and refuses null,
 * FindNotes only looks.
 */
#include "cadio/toolpath/qdTPToolpath.h"

namespace cadcam
{
auto qdTPToolpath::GetNotes(const MovePointer& move) -> Notes&
{
    if (move.IsNull())
        misc::ThrowNullAccess();
    return m_notes[move];
}

auto qdTPToolpath::FindNotes(const MovePointer& move) const -> const Notes*
{
    const auto found = m_notes.find(move);
    return found == m_notes.end() ? nullptr : &found->second;
}
} // namespace cadcam
