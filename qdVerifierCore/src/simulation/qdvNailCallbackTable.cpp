/*
 * Sorts nail callbacks into lists by pass and tool part, plus one list of all, and keeps each list
 * free of duplicates while preserving the order of adding.
 */
#include "qdVerifierCore/src/simulation/qdvNailCallbackTable.h"

#include "qdVerifierCore/src/nails/qdvNailCallback.h"

#include <algorithm>

namespace Verifier
{
namespace
{
void AddOnce(qdvNailCallbackTable::Callbacks& list, qdvAbstractNailCallback* callback)
{
    if (std::ranges::find(list, callback) == list.end())
        list.push_back(callback);
}
} // namespace

void qdvNailCallbackTable::ClearCallbacks()
{
    for (auto& ofKind : m_lists)
        for (Callbacks& list : ofKind)
            list.clear();
    m_allCallbacks.clear();
}

void qdvNailCallbackTable::AddCallbacks(
    qdvNailCallbackKind kind, const std::array<qdvAbstractNailCallback*, 4>& callbacks)
{
    for (std::size_t part = 0; part < callbacks.size(); ++part)
        if (callbacks[part])
        {
            AddOnce(m_lists[static_cast<std::size_t>(kind)][part], callbacks[part]);
            AddOnce(m_allCallbacks, callbacks[part]);
        }
    // Calls itself just once, since CheckedCut fails this test. A callback added for both Cut and
    // Check still appears once there.
    if (kind == qdvNailCallbackKind::Cut || kind == qdvNailCallbackKind::Check)
        AddCallbacks(qdvNailCallbackKind::CheckedCut, callbacks);
}
} // namespace Verifier
