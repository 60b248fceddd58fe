#pragma once

#include "qdVerifierUtil/src/interface/qdvAbstractRendererVisitor.h"

#include <cstdint>
#include <memory>

namespace VerifierUtil
{
/// Receives the stock as triangles and lines. Hosts draw it themselves by deriving from `qdvAbstractRenderer` or
/// `qdvIndexedAbstractRenderer`.
///
/// The stock comes in groups with numbers of their own. Whatever changes in a part of the stock, its groups are
/// replaced as a whole; those to delete may be an earlier renderer's. All calls come from the thread that renders.
class qdvAbstractRendererBase
{
public:
    virtual ~qdvAbstractRendererBase() = default;

    virtual void UpdateGroupVisibility(std::uint32_t group, bool isVisible) {} ///< never called
    virtual void DeleteGroup(std::uint32_t group) = 0;
    virtual void SetOption(std::int32_t option) { m_option = option; } ///< never called
    virtual void Accept(qdvAbstractRendererVisitor& visitor) { visitor.Visit(*this); }

    /// For the engine only. Expires with the renderer, so that nobody takes another one in its place for it.
    std::weak_ptr<const void> GetLife() const { return m_life; }

protected:
    std::int32_t m_option = -1;

private:
    std::shared_ptr<const void> m_life = std::make_shared<char>();
};
} // namespace VerifierUtil
