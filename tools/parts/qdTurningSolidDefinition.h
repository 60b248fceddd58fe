#pragma once

#include "tools/Declarations.h"
#include "tools/parts/qdTypedExtrudedSolidDefinition.h"

#include <array>

namespace cadcam
{
/// A holder given by the insert that it carries, its type and up to nine dimensions, A to I: lengths, and angles in
/// degrees. Those that a type doesn't use are 0. With the tip up, and -x on the left (+x with a left hand):
///
///     1  ┬ ┬ ┌─────.   ┬     2  ┬ ┬ .         3  ┬ ┬   ┌─D─┐       4     ├H┤
///        │ │ │      ╲  E        │ │ │╲           │ B   │   │           ┬ ┌───┐
///        │ B │       ╲ ┴        │ B │E╲          │ ┴   │   │           G │   │
///        │ │ │        │         │ │ │  ╲         │    ╱    E╲        ┬ ┴ │ ┌─┴───.   ┬
///        A ┴ └──┐     │         A ┴ └─┐ │        A   │       │       │   └─┤      ╲  E
///        │      │     │         │     │ │        │   │       │       │     │       ╲ ┴
///        ┴      └──C──┘         ┴     └C┘        ┴   └───C───┘       │     │        │
///            ├───D────┤             ├─D─┤                            A     I╲       │
///                  ├F─┤                                              │ ┬     │      │
///                                                                    │ B     │      │
///                                                                    ┴ ┴     └──C───┘
///                                                                          ├───D────┤
///                                                                                ├F─┤
///
/// 1. Type A for triangles; B, D, BoreB and BoreC for inserts with four sides. BoreC counts from the insert's upper
///    corner, as it cuts with the left one.
/// 2. Types B and D for triangles; A, C and G for four sides. In B and G the insert points straight up, and D counts
///    from its left corner.
/// 3. Types A and B for all others. In B, C goes from the left side of the neck to the right one of the shank, which is
///    F wide, but C wide for grooving inserts. Their type C has the neck on the left of the shank, B long and D wide.
/// 4. BoreA. For triangles G is the height of the left side above the slope. For four sides the slope goes from the
///    corner to B below it, the shank is as wide as the head, and D is an angle.
///
/// Triangles of type C and four sides of types E and F point up from the middle of the shank. In F the angle D is half
/// that of the point, and in E and F the length B has no effect.
///
/// The front edge falls off to the right by an angle: for four sides F in types A and C, G in B, D and BoreB, and D in
/// BoreA; for triangles F in type D. The usual 30 and 35 suit inserts of 55 degrees, but those of 80 need 5.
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

    /// Only the height; the mesh of `CreateToolMesh` has the real size.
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
