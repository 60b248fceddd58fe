#include "qdVerifierCore/src/persistence/SavedFiles.h"

#include "foundation/streams/qdBIBasicTypes.h"
#include "foundation/streams/qdStdInputStream.h"
#include "foundation/streams/qdvCompressedInputFileStream.h"

namespace Verifier
{
namespace
{
bool IsCompressed(const misc::qdstring& fileName)
{
    char start[4] = {};
    std::size_t size = sizeof start;
    misc::qdStdInputStream(fileName).Read(start, size);
    return std::string_view(start, size) == "ZLIB";
}
} // namespace

misc::qdAutoPointer<misc::qdBinInputStream> OpenSavedFile(const misc::qdstring& fileName)
{
    if (IsCompressed(fileName))
        return misc::MakeAutoPointer<qdvCompressedInputFileStream>(fileName);
    return misc::MakeAutoPointer<misc::qdStdInputStream>(fileName);
}

void RethrowWithName(const qdmiscException& exception, const misc::qdstring& fileName)
{
    constexpr std::uint32_t kUnknownFormat = 10008;
    if (exception.GetCode() != kUnknownFormat)
        throw;
    const misc::qdException file(0, L"File: '" + fileName + L"'");
    throw qdmiscException(kUnknownFormat, &file);
}
} // namespace Verifier
