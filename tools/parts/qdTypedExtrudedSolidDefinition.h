#pragma once

#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
template <class T>
class qdTypedExtrudedSolidDefinition;

/// The holder of a turning insert: a flat shape with a height.
template <>
class QD_API qdTypedExtrudedSolidDefinition<double> : public qdSolidDefinition<double>
{
public:
    enum Shank : std::uint32_t
    {
        SK_RECTANGULAR,
        SK_CYLINDRICAL ///< not supported
    };

    enum class Hand : std::uint32_t
    {
        Left,
        Right
    };

    Shank GetShank() const { return m_shank; }
    Hand GetHand() const { return m_hand; }
    double GetHeight() const override { return m_height; }

protected:
    /// A right one of the usual height.
    explicit qdTypedExtrudedSolidDefinition(Units units);

    /// Throws a `qdcadcamException` for a bad value.
    qdTypedExtrudedSolidDefinition(Hand hand, Shank shank, double height, Units units);

    void Scale(Units, const double& factor) override { m_height *= factor; }

private:
    double m_height;
    Shank m_shank = SK_RECTANGULAR;
    Hand m_hand = Hand::Right;
};

/// The same solid; throws when it is no holder of an insert.
QD_API const qdTypedExtrudedSolidDefinition<double>& GetTypedExtrudedSolidDefinition(
    const qdSolidDefinition<double>& solid);
} // namespace cadcam
