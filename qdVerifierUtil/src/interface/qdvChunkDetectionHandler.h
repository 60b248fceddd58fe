#pragma once

#include <cstdint>

class qdKinetraVerifier;

namespace VerifierUtil
{
/// Is told by the engine when the number of the stock's chunks changes; implemented by the host. It may call the
/// engine, but isn't told what its own calls change.
class qdvChunkDetectionHandler
{
public:
    /// Follows the other call.
    virtual void OnChunksChanged(
        qdKinetraVerifier& verifier, int chunksBefore, int chunksNow, int chunksCreated, int chunksRemoved)
    {
    }
    virtual void OnChunksChanged(qdKinetraVerifier& verifier, std::uint64_t before, std::uint64_t now) = 0;

    virtual ~qdvChunkDetectionHandler() = default;
};
} // namespace VerifierUtil
