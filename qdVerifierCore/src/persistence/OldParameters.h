#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/rendering/qdvColorScheme.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <map>
#include <optional>

namespace Verifier
{
/// What old versions kept in a text file of sections and keys.
struct OldParameters
{
    /// Whether the file begins as such a text.
    static bool IsIn(const misc::qdstring& fileName);

    /// Throws for anything that can't be read.
    static OldParameters Read(const misc::qdstring& fileName);

    float precision = 1;
    std::optional<bool> showsWorkpiece;
    std::optional<bool> showsTargets;
    std::optional<bool> showsTool;
    VerifierUtil::WorkpieceDrawModes drawMode = VerifierUtil::WDM_TOOL;
    qdvColorData meshColor;
    std::map<VerifierUtil::WorkpieceDrawModes, std::vector<qdvColorScheme::Stop>> colorSchemes;
    VerifierUtil::WorkpieceRepresentations dataModel = VerifierUtil::QDV_FM_DEXELBLOCK;
    std::optional<float> moveId; ///< of the simulation beside the file
};
} // namespace Verifier
