#include "qdVerifierCore/src/persistence/StoredTurnedNails.h"

#include "tests/qdVerifierCore/src/persistence/ArchiveTesting.h"

namespace
{
using namespace Verifier;
using Nails = misc::qdAutoPointer<StoredTurnedNails>;

constexpr float kLength = 30;
constexpr float kRadius = 10;

void AddNail(StoredNailRow& row, float low, float high)
{
    auto nail = std::make_unique<StoredNail>();
    nail->points = {{MakeInitialPoint(low, {0, 0, -1})}, {MakeInitialPoint(high, {0, 0, 1})}};
    row.pointers.nails.push_back(std::move(nail));
}

/// Of a round bar.
Nails MakeNails()
{
    auto nails = misc::MakeAutoPointer<StoredTurnedNails>();
    nails->radial.axis.scaling = {31, 1, 30, 0};
    nails->axial.axis.scaling = {14, 1, 13, 0};
    for (int place = 0; place <= kLength; ++place)
        AddNail(nails->radial, 0, kRadius);
    for (int radius = 0; radius < 14; ++radius)
        if (radius < kRadius)
            AddNail(nails->axial, 0, kLength);
        else
            nails->axial.pointers.nails.emplace_back();
    return nails;
}

std::string Save(const Nails& nails)
{
    return SaveToArchive([&](qdVerifierBOArchive& archive) { archive << nails; });
}

float LoadRadius(const std::string& bytes)
{
    return LoadFromArchive(bytes,
        [](qdVerifierBIArchive& archive)
        {
            Nails nails;
            archive >> nails;
            std::vector<SI::qdvRevolvedRegion::Interval> radii;
            if (nails)
                nails->GetRegion().FindRadii(kLength / 2, radii);
            return radii.empty() ? 0 : static_cast<float>(radii.back().high.place);
        });
}

TEST(StoredTurnedNails, TellTheOutlineOfTheStock)
{
    EXPECT_NEAR(LoadRadius(Save(MakeNails())), kRadius, 1e-5);
}

TEST(StoredTurnedNails, EndDamagedDataInAnException)
{
    const std::string saved = Save(MakeNails());
    ForEachDamage(saved, saved.size(), [](const std::string& damaged) { MessageOf([&] { LoadRadius(damaged); }); });
}
} // namespace
