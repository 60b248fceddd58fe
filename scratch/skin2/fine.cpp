// fine: as slotarc/excess, with MESHTOL= for mesh tools, and CUTTOL=
#include <cstring>
#include <string>
#include "settings/qdDebugSettings.h"
#define main main0
#include "/work/desk/skin2/excess0.cpp"
#undef main
int main(int argc, char** argv)
{
    if (const char* t = std::getenv("MESHTOL")) qdDebugSettings::SetValue(L"GeneralMeshToolTolerance", misc::qdstring(std::wstring(t, t + std::strlen(t)).c_str()));
    return main0(argc, argv);
}
