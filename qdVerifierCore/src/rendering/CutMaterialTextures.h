#pragma once

#include "qdVerifierCore/src/rendering/OpenGLTexture.h"
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <array>
#include <memory>
#include <optional>

namespace Verifier
{
/// Lays images of the material over the stock: one where it was cut, and one where it wasn't yet.
class CutMaterialTextures
{
public:
    using Parameters = VerifierUtil::qdCutMaterialTextureHandlerParameters;

    /// The colours that a picture has where the images go; all others are drawn as they are.
    static constexpr qdvColorData kUncut{255, 255, 255, 255};
    static constexpr qdvColorData kCut{254, 254, 254, 255};

    explicit CutMaterialTextures(const Parameters& parameters);

    struct RoundStock
    {
        int axis;
        bool isTurning; ///< then one sees rings
    };
    void SetPicture(const StockPicture& picture, const std::optional<RoundStock>& roundStock);
    void Draw() const;

private:
    struct Layer
    {
        Layer(const misc::qdstring& fileName, float wantedTileSize);

        std::unique_ptr<OpenGLTexture> image; ///< none when the file can't be read
        std::unique_ptr<OpenGLTexture> rings; ///< each column in its average colour
        float tileSize;
        Picture triangles;
        std::vector<std::array<float, 2>> coordinates; ///< of each corner in the image
    };

    void DrawLayer(const Layer& layer) const;

    Layer m_cut;
    Layer m_uncut;
    Picture m_others;
    bool m_isTurning = false;
};
} // namespace Verifier
