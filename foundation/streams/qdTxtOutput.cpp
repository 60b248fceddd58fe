/*
 * Writes text to the output behind the pointer and returns that same output, so that calls can be
 * chained.
 */
#include "foundation/streams/qdTxtOutput.h"

#include "foundation/streams/qdStdTxtOutputStream.h"

namespace misc
{
const qdTxtOutput& operator<<(const qdTxtOutput& output, const qdstring& text)
{
    output->Write(text);
    return output;
}

qdTxtOutput MakeTxtOutputStream(std::wostream* stream)
{
    return MakeAutoPointer<qdStdTxtOutputStream>(stream);
}
} // namespace misc
