#pragma once

#include "tools/qdToolKind.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
/// An insert with a tip that cuts grooves. Its type says how the tip is shaped.
class QD_API qdGrooveTurningTool : public qdToolKind<qdGrooveTurningTool, qdTypedExtrudedTool>
{
public:
    enum class Type : std::uint32_t
    {
        A, ///< a rectangular tip on the left of the body
        B, ///< a tip that grows wider towards the body
        C, ///< a slanted tip on the right of the body
        D, ///< a tip wider than the body
        E  ///< the same, with a slanted end
    };

    /// Lengths A to D, and the angle E in degrees. A is the overall length, B the width of the tip, D that of the body:
    ///
    ///     type A      type B      type C      type D      type E
    ///     ┌─B─┐        ┌B┐           ┌B.      ┌──B──┐     ┌──B─.
    ///     │   │ C     ╱   ╲          │  ╲ C    ╲   ╱       ╲   ╱
    ///     │   └──┐   ┌┘   └┐     ┌───┘   │      │ D │ C     │ D │ C
    ///     └──D───┘   └──D──┘ C   └───D───┘      └───┘       └───┘
    ///
    /// E is how far the sides of type B lean, and how far the ends of types C and E fall off to the right. The other
    /// types don't use it. The tip is up here and comes out at -z; the position of a move is the centre of its left
    /// corner, with the radius r. So type A cuts from x = -r to B - r, and down to z = -r. The whole outline cuts, so a
    /// body wider than the tip widens a groove that is deeper than the tip, without a collision.
    struct Parameters
    {
        double a;
        double b;
        double c;
        double d;
        double e;
    };

    explicit qdGrooveTurningTool(Units units); ///< of type A

    /// For a groove 3 wide:
    /// `qdGrooveTurningTool(qdHolderDefinition<double>(qdTurningSolidDefinition<double>(units, InsertType::Groove)), 4,
    /// Type::A, 0.2, {20, 3, 8, 6, 0})`, with both enumerations in their classes.
    qdGrooveTurningTool(const qdHolderDefinition<double>& holder, double thickness, Type type, double cornerRadius,
        const Parameters& parameters);

    /// Becomes one of that type with its usual corner radius and parameters.
    void SetDefaultParameters(Type type);

    Type GetType() const { return m_type; }
    double GetCornerRadius() const { return m_cornerRadius; }
    const Parameters& GetParameters() const { return m_parameters; }
    double GetParameterA() const { return m_parameters.a; }
    double GetParameterB() const { return m_parameters.b; }
    double GetParameterC() const { return m_parameters.c; }
    double GetParameterD() const { return m_parameters.d; }
    double GetParameterE() const { return m_parameters.e; }

protected:
    std::vector<double*> GetLengths() override
    {
        return {&m_cornerRadius, &m_parameters.a, &m_parameters.b, &m_parameters.c, &m_parameters.d};
    }

private:
    void Validate() const;

    Type m_type = Type::A;
    double m_cornerRadius = 0;
    Parameters m_parameters{};
};
} // namespace cadcam
