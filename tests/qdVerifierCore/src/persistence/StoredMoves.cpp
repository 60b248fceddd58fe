#include "qdVerifierCore/src/persistence/StoredMoves.h"

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "tests/qdVerifierCore/src/persistence/ArchiveTesting.h"

/// What can't be followed is refused before the engine takes it over.
TEST(StoredMoves, HaveNumbers)
{
    using namespace Verifier;
    for (const std::int32_t number : {0, 7, -1})
    {
        qdvAdditionalMoveParameters parameters;
        parameters.moveNumber = number;
        const qdvToolMove move(qdvGeneralLinearToolTrace({}, {{1, 0, 0}, {}}), parameters);
        const std::string saved = SaveToArchive([&](auto& archive) { archive << move; });
        const auto load = [&]
        {
            return LoadFromArchive(saved,
                [](auto& archive)
                {
                    qdvToolMove loaded;
                    archive >> loaded;
                    return loaded.GetParameters().moveNumber;
                });
        };
        if (number < 0)
            EXPECT_THROW(load(), misc::qdException);
        else
            EXPECT_EQ(load(), number);
    }
}
