#pragma once

#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"
#include "qdVerifierCore/src/rendering/OpenGLEdges.h"
#include "qdVerifierCore/src/rendering/PictureMaker.h"
#include "qdVerifierCore/src/rendering/PictureSender.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include <optional>

namespace Verifier
{
class StockColors;

/// The picture of the stock. It is made when somebody wants to see it, and then only where the stock has changed.
class StockDisplay
{
public:
    StockDisplay(const qdvParameters& parameters, const qdvView& view, const CurrentStock& stock,
        const CurrentSimulation& simulation, StockColors& colors);

    void ChangeLook() { m_change = Change::Look; } ///< the whole stock must be drawn again
    void OnStockChanged() { m_change = std::max(m_change, Change::Stock); }
    void OnOtherStock();

    /// Follows the moves that were simulated, so that a picture needn't go through millions of them at once.
    void OnMovesSimulated();

    /// Updates the picture. There must be a stock.
    const StockPicture& Update();
    const StockPicture* GetLast() const { return m_picture.get(); } ///< null before the first one
    std::uint64_t GetTriangleCount() const;

    void Draw();
    void SendTo(VerifierUtil::qdvAbstractRendererBase& renderer); ///< sends the picture that `Update` has made, if any
    bool IsDrawnByHost() const { return m_sender.HasRenderer(); }

    /// The box of the part of the stock that a host's renderer has got as one group; invalid if there is no such group.
    geom::TAlignedBox3<float> FindBoxOfGroup(std::uint32_t group) const;

    /// Returns the function that tells for meshes of the whole stock where one colour ends and another begins. Settings
    /// can hide the colours.
    Dual::KindFinder MakeKindFinder(bool withColors);

    /// Sets images of the material to show instead of colours; null for none.
    void SetTextures(const CutMaterialTextures::Parameters* parameters);

    /// The refined parts, which are shown in place of the stock within their boxes.
    FineParts& GetFineParts() { return m_fineParts; }
    FineParts& UpdateFineParts(); ///< the same, updated to the present state of the stock

    /// Adds a refined part. If the host looks at pictures, the next one is prepared at once, in small steps: between
    /// them `giveWay` lets calls in, and the work ends if they change the stock. Simplified pictures can't be made in
    /// steps, so they wait until the host draws.
    void AddFinePart(qdvExtFieldWorkpiece& whole, const FineParts::Part& part,
        const std::function<bool()>& isInterrupted, const std::function<void()>& giveWay);

    /// Parameters for a mesh of the present stock.
    SurfaceWish WishMesh(float tolerance = 0, const geom::TAlignedBox3<float>& space = kEverywhere);

private:
    /// The movements of the tools that have made the surface; null if it may have been made by something else.
    const ToolWays* FollowTools();

    /// What a picture depends on, besides the stock and the host's settings for its look.
    struct Basis
    {
        PictureSettings settings;
        geom::TAlignedBox3<float> section; ///< the part that the picture leaves out
        std::optional<qdvSurfacePieces::Reduction> reduction;
        std::optional<std::uint64_t> targetVersion;
        bool isShownSpinning;
        std::optional<float> uncutTop; ///< height of the uncut surface; nothing if it isn't known
        bool hasRoundings;             ///< whether a tool has come that rounds edges: then other rules hold everywhere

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
    std::shared_ptr<const StockPicture> m_picture; ///< the last picture
    std::optional<Basis> m_basis;                  ///< what that picture depended on
    Change m_change = Change::None;                ///< what has changed since that picture
    std::optional<CutMaterialTextures> m_textures;
    OpenGLOutput::EdgeDrawer m_edges;
    PictureSender m_sender; ///< for hosts that draw the surface themselves
};
} // namespace Verifier
