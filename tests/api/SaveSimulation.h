#pragma once

#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"
#include "tests/foundation/streams/StreamTesting.h"

/// All that the engine knows of its stock, tools and moves.
inline std::string SaveSimulation(qdKinetraVerifier& engine)
{
    misc::qdMemoryIOStream stream;
    engine.SaveSimulation(stream, nullptr);
    return GetContent(stream);
}

inline void LoadSimulation(qdKinetraVerifier& engine, std::string bytes)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    engine.LoadSimulation(stream, nullptr);
}
