#pragma once
namespace qdDebugSettings { inline float GetEdgesThreshold() { return 0.1f; } }
