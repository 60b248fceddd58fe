#pragma once

#include "tools/qdToolKind.h"
#include "tools/sawing/qdSawingTool.h"

namespace cadcam
{
/// A saw given by dimensions.
class QD_API qdTypedSawingTool : public qdSawingTool
{
protected:
    using qdSawingTool::qdSawingTool;
};

/// The blade of a chain saw, upright in the x-z plane: it goes straight up from its tip and then narrows to the holder.
/// The position of a move is the middle of the tip.
class QD_API qdChainSawTool : public qdToolKind<qdChainSawTool, qdTypedSawingTool>
{
public:
    enum TipType : std::int32_t
    {
        kCorneredTip = 0, ///< any value but 1
        kRoundTip = 1     ///< a half circle with the corner radius; the blade's width isn't used
    };
    enum FlankType : std::int32_t
    {
        kStraightFlank = 0, ///< full width up to the straight length
        kTangentFlank = 1   ///< any value but 0: leaves the corner arc straight towards the upper width
    };

    qdChainSawTool();
    qdChainSawTool(const qdHolderDefinition<double>& holder, double cornerRadius, std::int32_t tipType,
        std::int32_t flankType, double bladeWidth, double thickness, double bladeLength, double straightBladeLength,
        double bladeUpperWidth, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    std::int32_t GetTipType() const { return m_tipType; }
    std::int32_t GetFlankType() const { return m_flankType; }
    double GetBladeWidth() const { return m_bladeWidth; }
    double GetBladeLength() const { return m_bladeLength; }
    double GetStraightBladeLength() const { return m_straightBladeLength; }
    double GetBladeUpperWidth() const { return m_bladeUpperWidth; }

    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

protected:
    std::vector<double*> GetLengths() override
    {
        return {&m_cornerRadius, &m_bladeWidth, &m_bladeLength, &m_straightBladeLength, &m_bladeUpperWidth};
    }

private:
    void Validate() const;

    double m_cornerRadius = 20;
    std::int32_t m_tipType = kCorneredTip;
    std::int32_t m_flankType = kTangentFlank;
    double m_bladeWidth = 100;
    double m_bladeLength = 500;
    double m_straightBladeLength = 300;
    double m_bladeUpperWidth = 80;
};
} // namespace cadcam
