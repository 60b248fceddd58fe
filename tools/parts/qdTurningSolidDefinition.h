#pragma once

#include "tools/Declarations.h"
#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

#include <array>

namespace cadcam
{
/// A holder given by the insert that it carries, its type and up to nine dimensions, A to I. Insert and holder type say
/// which of them are lengths, which are angles in degrees and which aren't used. With the tip up:
///
///     corner ┌─────.      ┐
///            │      ╲     │
///            │ head  ╲    │ E
///            │        ╲   ┘
///            │         │
///            └───┐     │  ◄─ B below the corner
///                │shank│
///                └─────┘  ◄─ A below the corner
///                |◄─C─►|
///            |◄───D───►|
///                  |◄F►|
///
/// So are holders of type A and BoreA for triangles, and of type B, D, BoreB and BoreC for inserts with four sides.
///
/// - Types B and D for triangles, and A, C and G for four sides: the top slants to the side, and E is its angle to the
///   shank.
/// - F of type D for triangles, and for four sides F of types A and C, G of B, D and BoreB, D of BoreA: by how many
///   degrees the front edge rises. The usual 30 and 35 suit inserts of 55 degrees. Those of 80 need 5, or cut too deep.
/// - Round, grooving and other inserts sit on a neck that is D wide and grows to the shank at the angle E.
///
/// In bores the square lower edge of the holder collides first: a `qdContourTurningTool` can have a narrower one.
template <>
class QD_API qdTurningSolidDefinition<double> : public qdTypedExtrudedSolidDefinition<double>
{
public:
    using Base = qdTypedExtrudedSolidDefinition<double>;

    enum class InsertType : std::uint32_t
    {
        Triangle,
        Diamond,
        Parallelogram,
        Square,
        Octagon,
        Pentagon,
        Round,
        Hexagon,
        Groove
    };

    enum class HolderType : std::uint32_t
    {
        GenericA,
        GenericB,
        GenericC,
        GenericD,
        GenericE,
        GenericF,
        GenericG,
        BoreA = 8,
        BoreB,
        BoreC
    };

    /// What a holder is made of.
    struct Parameters
    {
        explicit Parameters(
            Units units, InsertType insertType = InsertType::Triangle, HolderType holderType = HolderType::GenericA);

        /// The usual dimensions of insert and holder type; everything else as for a new record.
        void SetDefaults();

        /// Throws a `qdcadcamException` that names the broken rule.
        void Validate() const;

        InsertType insertType;
        HolderType holderType;
        Base::Shank shank = Base::SK_RECTANGULAR;
        Base::Hand hand = Base::Hand::Right;
        double height = 0;                  ///< how far it hangs down from the cutting edge, towards -y
        std::array<double, 9> dimensions{}; ///< A to I
        Units units;
    };

    explicit qdTurningSolidDefinition(Units units, InsertType insertType = InsertType::Triangle);
    explicit qdTurningSolidDefinition(const Parameters& parameters); ///< validates them

    InsertType GetInsertType() const { return m_insertType; }
    HolderType GetHolderType() const { return m_holderType; }
    double GetParameterA() const { return m_dimensions[0]; }
    double GetParameterB() const { return m_dimensions[1]; }
    double GetParameterC() const { return m_dimensions[2]; }
    double GetParameterD() const { return m_dimensions[3]; }
    double GetParameterE() const { return m_dimensions[4]; }
    double GetParameterF() const { return m_dimensions[5]; }
    double GetParameterG() const { return m_dimensions[6]; }
    double GetParameterH() const { return m_dimensions[7]; }
    double GetParameterI() const { return m_dimensions[8]; }

    const std::array<double, 9>& GetParameters() const { return m_dimensions; } ///< A to I

    /// Only the height; the outline isn't evaluated.
    qd3dBoundingBox<double> GetBoundingBox() const override { return {{0, 0, 0}, {0, GetHeight(), 0}}; }
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const override { visitor.Visit(*this); }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    InsertType m_insertType;
    HolderType m_holderType;
    std::array<double, 9> m_dimensions;
};

/// A copy of the tool's holder; throws a `qdcadcamException` when that is another solid.
QD_API qdTurningSolidDefinition<double> GetTurningSolidDefinition(const qdTool& tool);

/// Whether a holder for octagons, pentagons, hexagons or round inserts can carry one of that diameter; throws a
/// `qdcadcamException` otherwise.
QD_API void ValidateInsertDiameter(const qdTurningSolidDefinition<double>& holder, double insertDiameter);
} // namespace cadcam
