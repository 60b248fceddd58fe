#pragma once

namespace VerifierUtil
{
/// Learns when a simulation ends for good; implemented by the host, and never owned by the engine.
class qdvResettable
{
public:
    virtual ~qdvResettable() = default;

    /// Stock, tools and moves are gone.
    virtual void OnReset() = 0;

    /// The object must unregister itself here.
    virtual void OnEngineDestroyed() = 0;
};
} // namespace VerifierUtil
