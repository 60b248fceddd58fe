/*
 * Hands out the custom storage while one is set, and otherwise makes a new one for the given
 * names. The mutex is there because threads may share an object, but not a single handle.
 */
#include "foundation/parameters/OpenParamStorage.h"

#include "foundation/parameters/qdWinRegParamStorage.h"

#include <mutex>

namespace misc
{
namespace
{
std::mutex g_customStorageMutex;
qdAutoPointer<qdParamStorage> g_customStorage;
} // namespace

qdAutoPointer<qdParamStorage> OpenParamStorage(
    const qdstring& company, const qdstring& product, const qdstring& section)
{
    const std::lock_guard lock(g_customStorageMutex);
    // The three names play no part here: the custom storage keeps its own.
    if (g_customStorage)
        return g_customStorage;
    return MakeAutoPointer<qdWinRegParamStorage>(company, product, section);
}

void SetCustomParamStorage(const qdAutoPointer<qdParamStorage>& storage)
{
    const std::lock_guard lock(g_customStorageMutex);
    g_customStorage = storage;
}
} // namespace misc
