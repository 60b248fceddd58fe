#pragma once

#include "foundation/streams/qdTxtOutputStream.h"

namespace misc
{
/// Drops all text.
class QD_API qdNullTxtOutputStream : public qdTxtOutputStream
{
public:
    void Flush() override {}
    void Write(const qdstring&) override {}
};
} // namespace misc
