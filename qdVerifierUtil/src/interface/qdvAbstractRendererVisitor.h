#pragma once

namespace VerifierUtil
{
class qdvAbstractRenderer;
class qdvAbstractRendererBase;
class qdvIndexedAbstractRenderer;

/// Tells apart in which form a renderer takes the stock.
class qdvAbstractRendererVisitor
{
public:
    virtual void Visit(qdvIndexedAbstractRenderer& renderer) = 0;
    virtual void Visit(qdvAbstractRenderer& renderer) = 0;
    virtual void Visit(qdvAbstractRendererBase& renderer) = 0; ///< in neither

protected:
    ~qdvAbstractRendererVisitor() = default;
};
} // namespace VerifierUtil
