#include "foundation/qdBuildStamp.h"

namespace misc
{
qdstring GetVersionText()
{
    return L"qdVerifier/main@" + ToString(kRevisionNumber);
}

qdstring GetRevisionText()
{
    return L"  Revision: " + ToString(kRevisionNumber) + L", " + GetPlatformText();
}

qdstring GetReleaseText()
{
    return L"2018, 04, 14, 4";
}

qdstring GetWpoText()
{
    return L"off";
}

qdstring GetConfigurationText()
{
    return L"ReleaseUnicode";
}

qdstring GetPlatformText()
{
    return L"x64";
}

qdstring GetCompilerText()
{
    return L"g++ " + ToString(__GNUC__);
}
} // namespace misc
