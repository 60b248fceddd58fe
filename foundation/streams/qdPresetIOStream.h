#pragma once

#include "foundation/streams/qdBinIOStream.h"

namespace misc
{
/// A stream whose next read or write can be placed anywhere in its data.
class QD_API qdPresetIOStream : public qdBinIOStream
{
public:
    virtual void SetPosition(const std::size_t& position) = 0;
};
} // namespace misc
