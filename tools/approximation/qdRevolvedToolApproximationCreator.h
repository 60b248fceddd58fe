#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/approximation/qdRevolvedToolApproximation.h"
#include "tools/qdToolFamilyVisitor.h"

namespace cadcam
{
template <class T>
class qdRevolvedToolApproximationCreator;

/// Draws the visited tool with the approximation of its kind. The tool must live as long as the approximation.
template <>
class QD_API qdRevolvedToolApproximationCreator<double> : public qdToolFamilyVisitor
{
public:
    using Approximation = misc::qdAutoPointer<const qdRevolvedToolApproximation<double>>;

    qdRevolvedToolApproximationCreator(double chordTolerance, double profileTolerance);

    /// That of the last revolved tool; empty when there was none.
    const Approximation& GetApproximation() const { return m_approximation; }

    using qdToolFamilyVisitor::Visit;
    void Visit(const qdSpherMill& tool) override;
    void Visit(const qdEndMill& tool) override;
    void Visit(const qdBullMill& tool) override;
    void Visit(const qdTool&) override {}

protected:
    /// Ignores generic and sawing tools and free extruded shapes, and throws for the other tools that aren't revolved.
    void VisitFamily(qdToolClass toolClass, bool isTyped) override;

private:
    template <class KindApproximation, class Tool>
    void Create(const Tool& tool);

    Approximation m_approximation;
    double m_chordTolerance;
    double m_profileTolerance;
};
} // namespace cadcam
