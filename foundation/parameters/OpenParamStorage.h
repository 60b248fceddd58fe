#pragma once

#include "foundation/parameters/qdParamStorage.h"

namespace misc
{
/// The storage that the host has set, or else the current user's with these names.
QD_API qdAutoPointer<qdParamStorage> OpenParamStorage(
    const qdstring& company, const qdstring& product, const qdstring& section);

/// Sets the storage of the whole process; an empty handle brings the user's own back.
QD_API void SetCustomParamStorage(const qdAutoPointer<qdParamStorage>& storage);
} // namespace misc
