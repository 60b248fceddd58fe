#pragma once

#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

/// Saves an image (PPM) of what an engine draws, in groups: seen from the front right, from above.
void SavePicture(const std::string& fileName,
    const std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>>& triangles,
    const std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>>& lines);
