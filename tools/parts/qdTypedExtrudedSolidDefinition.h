#pragma once

#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// The holder of a turning insert: a flat shape with a height.
template <class T>
class QD_API qdTypedExtrudedSolidDefinition : public qdSolidDefinition<T>
{
public:
    using Units = measures::qdMeasurable::Units;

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
    T GetHeight() const override { return m_height; }

protected:
    /// A right one of the usual height.
    explicit qdTypedExtrudedSolidDefinition(Units units);

    /// Throws a `qdcadcamException` for a bad value.
    qdTypedExtrudedSolidDefinition(Hand hand, Shank shank, T height, Units units);

    void Scale(Units newUnits, const double& factor) override;

private:
    T m_height;
    Shank m_shank = SK_RECTANGULAR;
    Hand m_hand = Hand::Right;
};

extern template class qdTypedExtrudedSolidDefinition<double>;

/// The same solid; throws when it is no holder of an insert.
QD_API const qdTypedExtrudedSolidDefinition<double>& GetTypedExtrudedSolidDefinition(
    const qdSolidDefinition<double>& solid);
} // namespace cadcam
