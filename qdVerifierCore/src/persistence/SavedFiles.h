#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdException.h"
#include "foundation/qdstring.h"
#include "foundation/streams/qdvCompressedOutputFileStream.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <exception>
#include <new>

namespace Verifier
{
/// A file that the engine has saved, or one of the same content that isn't compressed. Throws
/// `qdmiscError::CannotOpenFile` when there is none.
misc::qdAutoPointer<misc::qdBinInputStream> OpenSavedFile(const misc::qdstring& fileName);

/// Calls `save(stream)` and lets the host's stream pass everything on.
template <class Save>
void SaveTo(misc::qdBinOutputStream& stream, const Save& save)
{
    save(stream);
    stream.Flush();
}

/// The same with a new file. The old one stays unless the new one is whole and on the disk.
template <class Save>
void SaveTo(const misc::qdstring& fileName, const Save& save)
{
    qdvCompressedOutputFileStream stream(fileName);
    SaveTo(stream, save);
}

/// Tells the host of damaged data what it is, however the reading has failed.
template <class Load>
auto LoadChecked(const Load& load)
try
{
    return load();
}
catch (const std::bad_alloc&)
{
    throw;
}
catch (const std::exception&)
{
    ThrowUnknownFormat();
}

/// Throws the exception that is being handled, with the file's name if that has another format.
[[noreturn]] void RethrowWithName(const qdmiscException& exception, const misc::qdstring& fileName);

/// Calls `load(stream)`.
template <class Load>
auto LoadFrom(misc::qdBinInputStream& stream, const Load& load)
{
    return load(stream);
}

/// The same with a saved file, and names the file when that finds something else in it.
template <class Load>
auto LoadFrom(const misc::qdstring& fileName, const Load& load)
try
{
    return load(*OpenSavedFile(fileName));
}
catch (const qdmiscException& exception)
{
    RethrowWithName(exception, fileName);
}

/// Calls `save` with a new archive. The host knows no exceptions of other libraries.
template <class Save>
void SaveChecked(misc::qdBinOutputStream& stream, const Save& save)
try
{
    const qdvRuntime::UrgentWork urgentWork;
    qdVerifierBOArchive archive(stream);
    save(archive);
}
catch (const std::bad_alloc&)
{
    throw;
}
catch (const std::exception& exception)
{
    misc::ThrowException(exception.what());
}
} // namespace Verifier
