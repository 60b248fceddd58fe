#pragma once

#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "tests/foundation/streams/StreamTesting.h"

/// The bytes that `save` writes into an archive.
template <class SaveContent>
std::string SaveToArchive(const SaveContent& save)
{
    misc::qdMemoryIOStream stream;
    Verifier::qdVerifierBOArchive archive(stream);
    save(archive);
    return GetContent(stream);
}

/// What `load` makes of an archive with these bytes.
template <class LoadContent>
auto LoadFromArchive(std::string bytes, const LoadContent& load)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    return Verifier::LoadChecked(
        [&]
        {
            Verifier::qdVerifierBIArchive archive(stream);
            return load(archive);
        });
}
