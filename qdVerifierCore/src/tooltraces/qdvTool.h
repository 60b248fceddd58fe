#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/Declarations.h"

#include <array>
#include <span>
#include <vector>

namespace Verifier
{
/// A host's tool as the engine cuts with it: a list of solids, those of the flute first, then shaft, arbor and holder.
class qdvTool
{
public:
    using Elements = std::span<const qdvToolElement>;

    static constexpr std::int32_t kNotInList = -1;

    /// Which parts the host lets cut, and which it lets move into the material; in the order flute, shaft, arbor,
    /// holder.
    struct PartSwitches
    {
        PerToolPart<bool> moveModes{true, true, true, true};
        PerToolPart<bool> cuttingPart{true, true, true, true};

        bool operator==(const PartSwitches&) const = default;
    };

    /// The index is the tool's place in the list of all tools, if it gets there. An empty pointer throws.
    qdvTool(misc::qdAutoPointer<const cadcam::qdTool> hostTool, std::int32_t index, std::int32_t customId = 0);

    /// An equal tool that the host has set at another time. It shares what was made of the first.
    qdvTool(const qdvTool& equal, misc::qdAutoPointer<const cadcam::qdTool> hostTool, std::int32_t index,
        std::int32_t customId);

    /// The same tool at another place, or in another list.
    qdvTool(const qdvTool& same, std::int32_t index);
    ~qdvTool();
    qdvTool& operator=(qdvTool&&) = delete;

    /// The object that the host has set. The host may have changed it since.
    const misc::qdAutoPointer<const cadcam::qdTool>& GetHostTool() const { return m_hostTool; }

    /// A copy of it as it was then, which is what cuts.
    const misc::qdAutoPointer<const cadcam::qdTool>& GetOriginal() const { return m_original; }
    const cadcam::qdGenericTool& GetToolDefinition() const { return *m_definition; }
    cadcam::qdToolClass GetToolClass() const { return m_class; }
    std::int32_t GetIndex() const { return m_index; }
    std::int32_t GetCustomId() const { return m_customId; }
    void SetCustomId(std::int32_t id) { m_customId = id; }

    PartSwitches& GetPartSwitches() { return m_partSwitches; }
    const PartSwitches& GetPartSwitches() const { return m_partSwitches; }

    Elements GetElements() const { return m_elements; }
    Elements GetElementsOfPart(qdvToolElementType type) const;

private:
    template <class Parts>
    void AppendElements(qdvToolElementType type, const Parts& parts);

    misc::qdAutoPointer<const cadcam::qdTool> m_hostTool;
    misc::qdAutoPointer<const cadcam::qdTool> m_original;
    misc::qdAutoPointer<cadcam::qdGenericTool> m_definition;
    cadcam::qdToolClass m_class;
    std::int32_t m_index;
    std::int32_t m_customId;
    PartSwitches m_partSwitches;
    std::vector<qdvToolElement> m_elements;
    std::array<std::size_t, 5> m_firstOfPart{}; ///< the last entry is the number of elements
};
} // namespace Verifier
