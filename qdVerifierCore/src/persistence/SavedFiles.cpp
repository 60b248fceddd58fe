/*
 * Chooses the stream for a saved file by its first four characters, and adds the file's name to
 * errors about an unknown format.
 */
#include "qdVerifierCore/src/persistence/SavedFiles.h"

#include "foundation/qdmiscError.h"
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
    // Read puts the number of characters it got here, so a shorter file doesn't match.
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
    // A bare throw passes the current exception on unchanged, and works only while one is being
    // handled.
    if (exception.GetCode() != qdmiscError::UnknownFormat)
        throw;
    const misc::qdException file(0, L"File: '" + fileName + L"'");
    throw qdmiscException(qdmiscError::UnknownFormat, &file);
}
} // namespace Verifier
