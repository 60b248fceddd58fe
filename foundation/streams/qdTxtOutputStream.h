#pragma once

#include "foundation/qdstring.h"

namespace misc
{
/// Where text goes; a host that wants the engine's trace implements it.
class QD_API qdTxtOutputStream
{
public:
    virtual void Flush() = 0;
    virtual void Write(const qdstring& text) = 0;
    virtual ~qdTxtOutputStream() = default;
};
} // namespace misc
