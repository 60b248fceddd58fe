/*
 * Turns the settings text of old versions into an OldParameters. IsIn looks at the first line
 * alone to recognize such a text; Read then asks a Reader for one key after the other in a single
 * section. Numbers pass through ToNumber and lists through Split, and the color readings are
 * wrapped in ReadColors, so that a failure tells which setting is damaged. A draw mode or data
 * model with an unknown name is no failure: the default in the struct stays.
 */
#include "qdVerifierCore/src/persistence/OldParameters.h"

#include "foundation/Require.h"
#include "foundation/files/qdFileFunctions.h"
#include "foundation/qdProfileString.h"
#include "foundation/qdStringTokenizer.h"
#include "qdVerifierCore/src/rendering/DrawModes.h"

#include <fstream>

namespace Verifier
{
namespace
{
using misc::qdstring;

// IsIn compares with the same name in brackets, so the two have to change together.
const qdstring kSection = L"VerifierParameter";

const std::map<std::wstring, VerifierUtil::WorkpieceRepresentations> kDataModels = {
    {L"QDV_FM_FIELD", VerifierUtil::QDV_FM_FIELD},
    {L"QDV_FM_EXTFIELD", VerifierUtil::QDV_FM_EXTFIELD},
    {L"QDV_FM_DEXELBLOCK", VerifierUtil::QDV_FM_DEXELBLOCK},
};

/// The names are those of the file, mistakes included.
constexpr std::pair<VerifierUtil::WorkpieceDrawModes, const wchar_t*> kSchemes[] = {
    {VerifierUtil::WDM_DEVIATION, L"Deviation"},
    {VerifierUtil::WDM_DEVIATION_OFFSETED, L"Deviation offseted"},
    {VerifierUtil::WDM_TOOL, L"Tool"},
    {VerifierUtil::WDM_OPERATION, L"Operation"},
    {VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH, L"ToolPath"},
    {VerifierUtil::WDM_HEIGHT_CHANGE, L"HeightCHange"},
    {VerifierUtil::WDM_ORIENTATION_CHANGE, L"OrientationChange"},
    {VerifierUtil::WDM_CHUNKS, L"Chunks"},
};

/// Says where the file is damaged.
template <class Read>
auto ReadColors(const wchar_t* where, const Read& read)
try
{
    return read();
}
catch (const misc::qdException& exception)
{
    // The new exception has code 0 and the old message behind the prefix. Exceptions of other
    // types pass through unchanged.
    throw misc::qdException(0, where + exception.GetMessage());
}

class Reader
{
public:
    explicit Reader(const qdstring& fileName) : m_fileName(fileName) {}

    qdstring ReadText(const qdstring& key, const qdstring& defaultValue = {}) const
    {
        constexpr std::size_t kMostCharacters = 255;
        return misc::ReadProfileString(kSection, key, defaultValue, m_fileName, kMostCharacters);
    }

    template <class T>
    T ReadNumber(const qdstring& key, const qdstring& defaultValue) const
    {
        return ToNumber<T>(ReadText(key, defaultValue));
    }

    /// None for a key without a value. Any text but the other one means the usual value.
    std::optional<bool> ReadSwitch(const qdstring& key, bool usual) const
    {
        // A missing key gets the usual value as its text, so only a key that is there but empty
        // gives none. With usual = true, "false" gives false and "1" gives true; with usual =
        // false, "1" gives false, as only "true" switches over.
        const qdstring text = ReadText(key, usual ? L"true" : L"false");
        if (text.empty())
            return std::nullopt;
        return text == (usual ? L"false" : L"true") ? !usual : usual;
    }

    qdvColorData ReadMeshColor() const
    {
        constexpr float kFull = 255;
        // The file has whole numbers up to 255, the color has fractions: 110,168,255,255 becomes
        // about 0.43, 0.66, 1, 1. That is also the color for a key with an empty value.
        const qdstring text = ReadText(L"MeshColor", L"110,168,255,255");
        if (text.empty())
            return qdvColorData::FromFloats(0.43f, 0.66f, 1, 1);
        const misc::qdStringTokenizer parts = Split(text);
        misc::Require(parts.GetTokenCount() == 4, "Unexpected number of color-values while deserializing MeshColor!");
        const auto getPart = [&parts](std::size_t i)
        { return static_cast<float>(ToNumber<std::int32_t>(parts.GetToken(i))) / kFull; };
        return qdvColorData::FromFloats(getPart(0), getPart(1), getPart(2), getPart(3));
    }

    std::vector<qdvColorScheme::Stop> ReadScheme(const qdstring& name) const
    {
        std::vector<qdvColorScheme::Stop> stops;
        // The keys are made from the name: for "Tool" they are "ToolColorCount", "ToolColorNo 0",
        // "ToolColorNo 1" and so on. A missing count is 0 and gives no stops, as does a negative
        // one.
        const auto count = ReadNumber<std::int32_t>(name + L"ColorCount", L"0");
        for (std::int32_t i = 0; i < count; ++i)
        {
            // An entry that the count promises but the file lacks gets a text of four parts, and
            // so fails the check for five.
            const misc::qdStringTokenizer parts = Split(ReadText(name + L"ColorNo " + misc::ToString(i), L"1,1,0,0"));
            misc::Require(
                parts.GetTokenCount() == 5, "Unexpected number of color-values while deserializing ToolColor!");
            // The first part goes through a conversion like the others, but its value isn't kept.
            ToNumber<std::int32_t>(parts.GetToken(0));
            const auto getPart = [&parts](std::size_t part) { return ToNumber<float>(parts.GetToken(part)); };
            // The last part of the text comes first in the stop: "0,1,0.5,0,2.5" gives 2.5 with
            // the color 1, 0.5, 0. The fourth color value isn't in the file and is set to 1.
            stops.push_back({getPart(4), qdvColorData::FromFloats(getPart(1), getPart(2), getPart(3), 1)});
        }
        return stops;
    }

private:
    template <class T>
    static T ToNumber(const qdstring& text)
    {
        T number;
        misc::FromString(text, number);
        return number;
    }

    static misc::qdStringTokenizer Split(const qdstring& text)
    {
        misc::qdStringTokenizer parts(L",", {});
        parts.Tokenize(text);
        return parts;
    }

    qdstring m_fileName;
};
} // namespace

bool OldParameters::IsIn(const qdstring& fileName)
{
    std::string line;
    std::getline(*misc::OpenFileStream(fileName, std::ios::in), line);
    // Cuts what a Windows line end may leave, so that both kinds of line ends match. The rest must
    // match exactly; an empty file gives false.
    if (line.ends_with('\r'))
        line.pop_back();
    return line == "[VerifierParameter]";
}

OldParameters OldParameters::Read(const qdstring& fileName)
{
    misc::Require(misc::FileExists(fileName), "Verifier parameters file does not exist!");
    const Reader reader(fileName);
    misc::Require(reader.ReadText(L"Version") == L"1.10", "Wrong Version.");
    OldParameters parameters;
    parameters.precision = reader.ReadNumber<float>(L"Precision", L"1.0");
    parameters.showsWorkpiece = reader.ReadSwitch(L"ShowWorkpiece", true);
    parameters.showsTargets = reader.ReadSwitch(L"ShowTarget", false);
    parameters.showsTool = reader.ReadSwitch(L"ShowTool", false);
    const std::wstring drawMode = reader.ReadText(L"WorkpieceDrawMode").ToWString();
    // Modes without a name are passed over. If no name matches, the draw mode stays WDM_TOOL.
    for (const DrawMode& mode : GetDrawModes())
        if (mode.name && mode.name == drawMode)
            parameters.drawMode = mode.mode;
    parameters.meshColor =
        ReadColors(L"MeshColor corrupt in simulation file. ", [&] { return reader.ReadMeshColor(); });
    // Each mode of the table gets an entry in the map, an empty one if the file has no count for
    // it.
    for (const auto& [mode, name] : kSchemes)
        parameters.colorSchemes[mode] =
            ReadColors(L"ToolColor corrupt in simulation file. ", [&] { return reader.ReadScheme(name); });
    if (const auto model = kDataModels.find(reader.ReadText(L"WorkPieceRepresentation").ToWString());
        model != kDataModels.end())
        parameters.dataModel = model->second;
    // A missing key gives move 0, an empty value gives no move. The optional has to be filled by
    // emplace first, as FromString writes into the number inside it.
    if (const qdstring moveNumber = reader.ReadText(L"MoveNumber", L"0"); !moveNumber.empty())
        misc::FromString(moveNumber, parameters.moveId.emplace());
    return parameters;
}
} // namespace Verifier
