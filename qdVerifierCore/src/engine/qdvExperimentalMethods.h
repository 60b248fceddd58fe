#pragma once

#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"

namespace Verifier
{
class qdvEngine;

/// Hands the host's experimental calls on to the engine that owns the object.
class qdvExperimentalMethods : public VerifierUtil::qdExperimentalMethods
{
public:
    explicit qdvExperimentalMethods(qdvEngine& engine) : m_engine(engine) {}

    misc::qdstring CreateRestorePoint() override;
    void Restore(const misc::qdstring& identifier) override;
    void RemoveRestorePoint(const misc::qdstring& identifier) override;
    void RemoveAllRestorePoints() override;

private:
    qdvEngine& m_engine;
};
} // namespace Verifier
