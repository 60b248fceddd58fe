#pragma once

#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/PictureMaker.h"
#include "qdVerifierCore/src/rendering/PictureSender.h"
#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/ToolWays.h"

#include <optional>

namespace Verifier
{
class StockColors;

/// The surface of the stock as it is shown. It is made when somebody wants to see it, and only where it has changed
/// since then.
class StockDisplay
{
public:
    StockDisplay(const qdvParameters& parameters, const qdvView& view, const CurrentStock& stock,
        const CurrentSimulation& simulation, StockColors& colors);

    void ChangeLook() { m_change = Change::Look; } ///< the whole stock has to be drawn anew
    void OnStockChanged() { m_change = std::max(m_change, Change::Stock); }
    void OnOtherStock();

    /// Brings the picture up to date. There must be a stock.
    const StockPicture& Update();
    std::uint64_t GetTriangleCount() const;

    void Draw();
    void SendTo(VerifierUtil::qdvAbstractRendererBase& renderer); ///< what `Update` has made
    bool IsDrawnByHost() const { return m_sender.HasRenderer(); }

    /// The part of the stock that a host's renderer has as one group; not valid when there is no such group.
    geom::TAlignedBox3<float> FindBoxOfGroup(std::uint32_t group) const;

    /// For meshes of the whole stock. The kinds of surface are colours, unless settings hide them.
    Dual::KindFinder MakeKindFinder(bool withColors);

    /// Images of the material, instead of colours; null for none.
    void SetTextures(const CutMaterialTextures::Parameters* parameters);

    /// That take the place of what lies in their boxes.
    FineParts& GetFineParts() { return m_fineParts; }
    FineParts& UpdateFineParts(); ///< as the stock is now

    /// Shows one more of them. For hosts that look at pictures the next one is made at once, with interruptions: then
    /// `giveWay` lets others do anything but change the stock. Only reduced pictures have to wait for the host, because
    /// they can't be made bit by bit.
    void AddFinePart(qdvExtFieldWorkpiece& whole, const FineParts::Part& part,
        const std::function<bool()>& isInterrupted, const std::function<void()>& giveWay);

    /// For meshes of the stock as it is now.
    SurfaceWish WishMesh(float tolerance = 0, const geom::TAlignedBox3<float>& space = kEverywhere);

private:
    /// Of the tools that have made the surface; null where others have.
    const ToolWays* FollowTools();

    /// What else than the stock and the host's look decides on a picture.
    struct Basis
    {
        PictureSettings settings;
        geom::TAlignedBox3<float> section; ///< which it leaves out
        std::optional<qdvSurfacePieces::Reduction> reduction;
        std::optional<std::uint64_t> targetVersion;
        bool showsAllItPasses;
        std::optional<float> uncutTop; ///< none if its moves don't tell more

        friend bool operator==(const Basis&, const Basis&) = default;
    };

    enum class Change
    {
        None,
        Stock,
        Look
    };

    Basis GetBasis() const;
    bool IsUpToDate() const;
    PictureLook PrepareLook(const FineParts& fineParts, qdKinetraVerifierProgressHandler* progressHandler);
    void SetPicture(StockPicture picture);

    const qdvParameters& m_parameters;
    const qdvView& m_view;
    const CurrentStock& m_stock;
    StockColors& m_colors;
    const FineParts::Follow m_followMoves;
    const CurrentSimulation& m_simulation;
    ToolWays m_toolWays;
    FineParts m_fineParts;
    std::shared_ptr<const StockPicture> m_picture; ///< the last one
    std::optional<Basis> m_basis;                  ///< of that picture
    Change m_change = Change::None;                ///< since then
    std::optional<CutMaterialTextures> m_textures;
    OpenGLOutput::EdgeDrawer m_edges;
    PictureSender m_sender; ///< to hosts that draw it themselves
};
} // namespace Verifier
