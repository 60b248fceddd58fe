#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/parts/qdSolidDefinition.h"
#include "tools/parts/qdToolPartDefinitionVisitor.h"

namespace cadcam
{
/// One part of a tool. It has its solid to itself: solids that come in are copied.
template <>
class QD_API qdToolPartDefinition<double> : public measures::qdMeasurable
{
public:
    explicit qdToolPartDefinition(Units units); ///< with an empty revolved solid
    explicit qdToolPartDefinition(const qdSolidDefinition<double>& solid);
    qdToolPartDefinition(const qdToolPartDefinition& other);
    qdToolPartDefinition& operator=(const qdToolPartDefinition& other);

    virtual void AcceptVisitor(qdToolPartDefinitionVisitor<double>& visitor) const = 0;

    const qdSolidDefinition<double>& GetSolidDefinition() const { return *m_solid; }
    void StopSharing() { m_solid->StopSharing(); }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    misc::qdAutoPointer<qdSolidDefinition<double>> m_solid;
};

/// What the machine's spindle holds: the topmost part of a tool.
template <class T>
class QD_API qdHolderDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

/// The part between the tool's shaft and its holder.
template <class T>
class QD_API qdArborDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

/// The tool's shaft.
template <class T>
class QD_API qdNonCuttingPartDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

/// The part that may touch the stock.
template <class T>
class QD_API qdCuttingPartDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
