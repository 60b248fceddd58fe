#pragma once

class qdKinetraVerifierProgressHandler;

namespace VerifierUtil
{
class StaticSimulationData;
}

namespace Verifier
{
/// What a host gives to a save or a load; both may be missing.
struct HostData
{
    const VerifierUtil::StaticSimulationData* staticData = nullptr;
    qdKinetraVerifierProgressHandler* progressHandler = nullptr;
};
} // namespace Verifier
