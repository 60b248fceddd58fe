/*
 * Tests that the engine still reads parameters stored as text and a stock stored beside them in a
 * file of its own. The files are made here: the parameters come from a string, and the stock is
 * written value by value in its binary layout. OldFiles puts the parameters into a temporary
 * folder, and LoadSimulation gets only their name but also has to find the part.wp next to them.
 * Damaged files must raise a certain message and leave the engine as it was.
 */
#include "qdVerifierUtil/src/log/qdvBinOutputStream.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

namespace
{
const std::string kParameters = "[VerifierParameter]\r\nVersion=1.10\r\nPrecision=0.25\r\nShowTool=true\r\n"
                                "WorkpieceDrawMode=WDM_OPERATION\r\nMeshColor=255,0,51,255\r\n"
                                "DeviationColorCount=1\r\nDeviationColorNo 0=0,0.2,0.4,0.6,0.5\r\n"
                                "WorkPieceRepresentation=QDV_FM_EXTFIELD\r\n";

/// Values of a file from before there were archives.
template <class... Values>
void Put(misc::qdBinOutputStream& stream, Values... values)
{
    (stream.Write(&values, sizeof values), ...);
}

// Writes the count of UTF-16 units in 64 bits and then two bytes for each unit, without a zero at
// the end.
void PutText(misc::qdBinOutputStream& stream, const std::u16string& text)
{
    Put(stream, std::uint64_t{text.size()});
    stream.Write(text.data(), 2 * text.size());
}

std::string WriteLog(const std::function<void(misc::qdBinOutputStream&)>& write)
{
    misc::qdMemoryIOStream stream;
    VerifierUtil::qdvBinOutputStream log(stream);
    write(log);
    // The content is read while the log still exists, so whatever it holds back has to be flushed
    // first.
    log.Flush();
    return GetContent(stream);
}

/// A height field of 3 by 3 nails, with the height of the one in the middle.
std::string MakeStock(float height, std::uint64_t nailCount = 9)
{
    return WriteLog(
        [&](misc::qdBinOutputStream& stream)
        {
            PutText(stream, u"Verifier field-workpiece ");
            // Put writes each value with the size of its own type, so the suffixes and types here
            // are part of the format. A 0 in place of 0.f would have the same size, but 0.0 would
            // shift what follows.
            Put(stream, 0.f, 0.f, 0.f, 2.f, 2.f, 10.f);      // the first stock
            Put(stream, 1.f, 0.f, 0.f, 0.f, 2.f, 2.f, 10.f); // the grid
            // This count may differ from the nine nails that are written below, which is how a
            // test damages the file.
            Put(stream, nailCount);
            // Nail 4 is the middle of the 3 by 3. Each nail takes 6 * 4 + 1 = 25 bytes, as values
            // written one by one have no padding between them.
            for (int nail = 0; nail < 9; ++nail)
                Put(stream, nail == 4 ? height : 10.f, 0.f, 0.f, 1.f, 0.f, false, 0.f);
        });
}

struct OldFiles
{
    explicit OldFiles(const std::string& parameters = kParameters) { StoreBytes(name, parameters); }

    // The folder has to be declared before the name, which is made from it.
    TemporaryFolder folder;
    std::string name = folder.File("part.par");
};

TEST(OlderFiles, TellTheEnginesParametersAsText)
{
    const OldFiles files;
    MillingHost host;
    host.engine->LoadParameters(files.name);
    // The file has to differ from what a new host starts with, which is 0.5, or this would prove
    // nothing.
    EXPECT_EQ(host.engine->GetPrecision(), 0.25f);
    EXPECT_EQ(host.engine->GetDrawMode(), VerifierUtil::WDM_OPERATION);
    EXPECT_EQ(host.engine->GetDataModel(), VerifierUtil::QDV_FM_EXTFIELD);
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 0;
    host.engine->GetMeshColor(red, green, blue, alpha);
    EXPECT_EQ(std::round(255 * blue), 51);
    auto* const scheme = host.engine->GetColorScheme(VerifierUtil::WDM_DEVIATION);
    ASSERT_EQ(scheme->GetItemCount(), 1);
    float value = 0;
    scheme->GetItemData(0, value, red, green, blue);
    // Of the entry 0,0.2,0.4,0.6,0.5 the last number comes back as the value and the third as
    // green.
    EXPECT_EQ(value, 0.5f);
    EXPECT_EQ(std::round(10 * green), 4);
}

TEST(OlderFiles, ChangeNothingWhenTheyAreDamaged)
{
    // Version 1.1 is refused although 1.10 is accepted, so the two may not be compared as plain
    // numbers. The last case promises two colors and brings one. Its precision of 0.25 is valid
    // and stands before the error, yet must not be applied either.
    const struct
    {
        std::string text;
        const wchar_t* message;
    } cases[] = {
        {"[VerifierParameter]\r\nVersion=1.1\r\n", L"Wrong Version."},
        {"[VerifierParameter]\r\nPrecision=1\r\n", L"Wrong Version."},
        {kParameters + "ToolColorCount=2\r\nToolColorNo 0=0,1,0,0,0.5\r\n",
            L"ToolColor corrupt in simulation file. Unexpected number of color-values while deserializing ToolColor!"},
    };
    for (const auto& [text, message] : cases)
    {
        const OldFiles files(text);
        MillingHost host;
        EXPECT_NE(MessageOf([&] { host.engine->LoadParameters(files.name); }).find(message), std::wstring::npos);
        EXPECT_EQ(host.engine->GetPrecision(), 0.5f);
    }
}

TEST(OlderFiles, BringASimulationInSeveralFiles)
{
    const OldFiles files;
    MillingHost host;
    std::vector<float> volumes;
    for (const float height : {10.f, 4.f})
    {
        StoreBytes(files.folder.File("part.wp"), MakeStock(height));
        host.engine->LoadSimulation(files.name, nullptr);
        volumes.push_back(host.engine->GetCurrentStockVolume());
    }
    EXPECT_GT(volumes[0], 0);
    // Lowering the middle nail from 10 to 4 takes away 6 over a square of 1 by 1.
    EXPECT_FLOAT_EQ(volumes[0] - volumes[1], 6);
}

TEST(OlderFiles, KeepTheStockWhenTheyAreDamaged)
{
    const OldFiles files;
    MillingHost host;
    const float volume = host.engine->GetCurrentStockVolume();
    // Nine nails follow in both files. Only the count in front of them is wrong.
    for (const auto& [count, message] :
        {std::pair(0, L"Load File corrupt."), std::pair(8, L"Cannot deserialize FieldWorkpiece: Different nailcount.")})
    {
        StoreBytes(files.folder.File("part.wp"), MakeStock(4, count));
        EXPECT_NE(
            MessageOf([&] { host.engine->LoadSimulation(files.name, nullptr); }).find(message), std::wstring::npos);
    }
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}
} // namespace
