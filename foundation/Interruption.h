#pragma once

#include "foundation/qdKinetraVerifierProgressHandler.h"

#include <functional>

namespace Verifier
{
/// Stops work in the background, which shows nobody how far it is. Several threads may ask the function.
class Interruption : public qdKinetraVerifierProgressHandler
{
public:
    explicit Interruption(std::function<bool()> isDue) : m_isDue(std::move(isDue)) {}

    bool IsAborted() override { return m_isDue(); }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}

private:
    const std::function<bool()> m_isDue;
};
} // namespace Verifier
