#include "tools/approximation/qdRevolvedToolApproximationCreator.h"

#include "foundation/qdNotBuiltYet.h"
#include "tools/approximation/qdBullMillApproximation.h"
#include "tools/approximation/qdEndMillApproximation.h"
#include "tools/approximation/qdSpherMillApproximation.h"

namespace cadcam
{
qdRevolvedToolApproximationCreator<double>::qdRevolvedToolApproximationCreator(
    double chordTolerance, double profileTolerance)
    : m_chordTolerance(chordTolerance), m_profileTolerance(profileTolerance)
{
}

void qdRevolvedToolApproximationCreator<double>::Visit(const qdSpherMill& tool)
{
    Create<qdSpherMillApproximation<double>>(tool);
}

void qdRevolvedToolApproximationCreator<double>::Visit(const qdEndMill& tool)
{
    Create<qdEndMillApproximation<double>>(tool);
}

void qdRevolvedToolApproximationCreator<double>::Visit(const qdBullMill& tool)
{
    Create<qdBullMillApproximation<double>>(tool);
}

void qdRevolvedToolApproximationCreator<double>::VisitFamily(qdToolClass toolClass, bool isTyped)
{
    switch (toolClass)
    {
    case qdToolClass::Revolved:
        QD_NOT_BUILT_YET("the outline of revolved tools other than end, ball and bull-nose mills");
    case qdToolClass::Wire:
        QD_NOT_BUILT_YET("the outline of a wire");
    case qdToolClass::Generic:
    case qdToolClass::Sawing:
        return;
    default:
        if (isTyped)
            Default();
    }
}

template <class KindApproximation, class Tool>
void qdRevolvedToolApproximationCreator<double>::Create(const Tool& tool)
{
    m_approximation = misc::MakeAutoPointer<KindApproximation>(tool, m_chordTolerance, m_profileTolerance);
}
} // namespace cadcam
