#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/approximation/qdRevolvedToolApproximation.h"
#include "tools/qdToolBranchVisitor.h"

namespace cadcam
{
template <class T>
class qdRevolvedToolApproximationCreator;

/// Draws the visited tool when it is revolved, or a wire that ends. Passes over tools that may have revolved parts, and
/// throws for those that can't.
template <>
class QD_API qdRevolvedToolApproximationCreator<double> : public qdToolBranchVisitor
{
public:
    using Approximation = misc::qdAutoPointer<const qdRevolvedToolApproximation<double>>;

    qdRevolvedToolApproximationCreator(double chordTolerance, double profileTolerance);

    /// That of the last tool drawn; empty when there was none.
    const Approximation& GetApproximation() const { return m_approximation; }

    using qdToolBranchVisitor::Visit;
    void Visit(const qdRevolvedTool& tool) override;
    void Visit(const qdWireTool& tool) override;
    void Visit(const qdExtrudedTool& tool) override;
    void Visit(const qdGenericTool&) override {}
    void Visit(const qdSawingTool&) override {}
    void Visit(const qdTool&) override {}

private:
    Approximation m_approximation;
    double m_chordTolerance;
    double m_profileTolerance;
};
} // namespace cadcam
