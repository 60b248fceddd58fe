#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

#include "foundation/qdException.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
qdTypedExtrudedSolidDefinition<double>::qdTypedExtrudedSolidDefinition(Units units)
    : qdSolidDefinition(units), m_height(units == Units::Metric ? 10 : 0.393)
{
}

qdTypedExtrudedSolidDefinition<double>::qdTypedExtrudedSolidDefinition(
    Hand hand, Shank shank, double height, Units units)
    : qdSolidDefinition(units), m_height(height), m_shank(shank), m_hand(hand)
{
    constexpr double kLowest = 1e-12;
    CheckToolValue(hand <= Hand::Right, 2266);
    CheckToolValue(shank != SK_CYLINDRICAL, 2259);
    CheckToolValue(shank == SK_RECTANGULAR, 2265);
    CheckToolValue(height > kLowest, 2036);
}

void qdTypedExtrudedSolidDefinition<double>::Scale(Units, const double& factor)
{
    m_height *= factor;
}

namespace
{
class TypedExtrudedSolidDefinitionGetter : public qdSolidDefinitionVisitorGetter<double>
{
public:
    void Visit(const qdWireSolidDefinition<double>&) override { Default(); }
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override { solidDefinition = &solid; }
    void Visit(const qdTurningSolidDefinition<double>& solid) override { solidDefinition = &solid; }
    void Visit(const qdMeshSolidDefinition<double>&) override { Default(); }
    void Visit(const qdExtrudedSolidDefinition<double>&) override { Default(); }
    void Visit(const qdRevolvedSolidDefinition<double>&) override { Default(); }
    void Visit(const qdSolidDefinition<double>&) override { Default(); }

    const qdTypedExtrudedSolidDefinition<double>* solidDefinition = nullptr;

private:
    [[noreturn]] static void Default()
    {
        misc::ThrowException("`anonymous-namespace'::TypedExtrudedSolidDefinitionGetter::Default: Unexpected solid!");
    }
};
} // namespace

const qdTypedExtrudedSolidDefinition<double>& GetTypedExtrudedSolidDefinition(const qdSolidDefinition<double>& solid)
{
    TypedExtrudedSolidDefinitionGetter getter;
    solid.AcceptVisitor(getter);
    return *getter.solidDefinition;
}
} // namespace cadcam
