/*
 * Parses a saved simulation from a schema of short field strings and throws at the first
 * deviation. The constructor checks the header; Read then splits a field string and passes the
 * fields to ReadField, which reads a number or descends through ReadObject, ReadPointer or
 * ReadSpecial, and these return to Read for nested classes. The numbers given to classes and
 * objects, and the note of which classes have shown their version, are shared by all calls. So one
 * reader must take a file from its start, in order and without gaps.
 */
#pragma once

#include "cadio/qdBITools.h"
#include "foundation/streams/qdMemoryIOStream.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// Reads saved files as other programs do, which have the same classes but none of this engine's code: classes are
/// numbered in the order in which a file meets them, so one that is missing or too many spoils everything after it.
class SavedFileReader
{
public:
    /// Parts of tools say whether they add material only in files where one does.
    explicit SavedFileReader(misc::qdMemoryIOStream& stream, bool isAdding = false)
        : m_stream(stream), m_isAdding(isAdding)
    {
        // The header is read on construction, so the stream must stand at its start, and a wrong
        // header throws from here.
        constexpr std::uint32_t kMarker = 0x585A4451;
        constexpr std::uint32_t kVersion = 2055;
        Expect("marker", Get<std::uint32_t>(), kMarker);
        Expect("file version", Get<std::uint32_t>(), kVersion);
        Expect("wide sizes", Get<std::uint8_t>(), 1);
    }

    /// What the schema below says of these fields; returns the last number among them.
    std::uint64_t Read(std::string_view fields)
    {
        while (!fields.empty())
        {
            // Without a further blank, find returns npos, which min turns into the length. For "i
            // b" the first round takes "i" and drops two characters; the second takes "b", and the
            // min below keeps it from dropping more than is left. Blanks must be single, as
            // ReadField looks at the first character of a field.
            const std::size_t end = std::min(fields.find(' '), fields.size());
            ReadField(fields.substr(0, end));
            fields.remove_prefix(std::min(end + 1, fields.size()));
        }
        return m_last;
    }

    /// How often a class occurred.
    std::size_t Count(std::string_view name) const
    {
        // Counts objects whose content was read; a further pointer to a known object adds nothing.
        // A class that never came gives 0.
        const auto found = m_counts.find(std::string(name));
        return found == m_counts.end() ? 0 : found->second;
    }

private:
    enum Kind
    {
        Plain,
        Shared,  ///< also stored through pointers, and numbered
        Abstract ///< never stored by itself, but as the base of others
    };

    /// Fields are separated by blanks: numbers of 1 (b), 4 (i, f, e) and 8 bytes (l, u, t), texts (s), Objects,
    /// *pointers to them, @handles, [lists], (linked lists), {maps}, <hash tables>, and #what is written in another
    /// way.
    struct Class
    {
        std::string name;
        // ReadFrame expects this number in the file, so a class that changes its format needs a
        // change here too.
        std::uint32_t version = 0;
        Kind kind = Plain;
        std::string fields{};
        std::string constructor{}; ///< fields that come first in objects behind pointers
        std::string key{};         ///< the name in the file
        bool hasFrame = true;
    };

    static const std::vector<Class>& GetSchema()
    {
        // A row holds name, version, kind and fields, and where needed the constructor fields and
        // the key. {"ToolElementId", 0, Plain, "i i"} is a class of version 0 whose objects have
        // no number and consist of two 4-byte numbers. Base classes stand among the fields like
        // members, as "Event" does in "Event e".
        static const std::vector<Class> schema = {
            // values
            {"Point", 0, Plain, "f f f"},
            {"Quaternion", 0, Plain, "f f f f"},
            {"Frame", 0, Plain, "Point Quaternion"},
            {"Box", 0, Plain, "Point Point"},
            {"Color", 0, Plain, "b b b b"},
            {"SharedCount", 0, Shared, ""},
            // parameters
            {"Parameters", 8, Plain,
                "CollisionColorMode b b ToolBehavior e e f f f f f f f f f f b b b b Color Color Color Color Color "
                "Color "
                "b Frame @Tool #visualizer i b b b l ExperimentalSettings Box b f i i"},
            {"CollisionColorMode", 0, Plain, "b b b"},
            {"ToolBehavior", 1, Plain,
                "i Point Point ElementBehavior ElementBehavior ElementBehavior ElementBehavior i"},
            {"ElementBehavior", 2, Plain, "b b b b b b"},
            {"AddingElementBehavior", 3, Plain, "b b b b b b b"},
            {"ExperimentalSettings", 5, Plain, "i b f f b f b b i b b i b b b b b b f b b"},
            {"Visualizer", 0, Plain,
                "i ColorScheme ColorScheme ColorScheme ColorScheme ColorScheme ColorScheme ColorScheme Color b f Color "
                "b i"},
            {"ColorScheme", 1, Plain, "[Stop]"},
            {"Stop", 0, Plain, "f Color"},
            {"DrawMode", 0, Plain, "i"},
            {"Tool", 6, Shared, "i b", "i #tool i"},
            // stocks
            {"Workpiece", 6, Abstract, "f f f f Box Point @InitialStock u Grid f f f Box b b i"},
            {"FieldWorkpiece", 0, Shared, "Workpiece HeightField b", "", "qdvFieldWorkpiece"},
            {"ExtFieldWorkpiece", 1, Shared,
                "Workpiece RenderManager ListSurface ListSurface ListSurface RotationalFieldInstance b b b", "",
                "qdvExtFieldWorkpiece"},
            {"Grid", 0, Plain, "Axis Axis"},
            {"Axis", 0, Plain, "i f f f"},
            {"Origin", 0, Plain, ""},
            {"Field2d", 0, Plain, "Grid Origin"},
            {"HeightField", 13, Plain, "Field2d #points"},
            {"RenderManager", 1, Plain, "i b b"},
            {"ListSurface", 13, Shared,
                "Point Grid f f Point f f i b Nail Nail VertexIdCreator NailRestoreOwner #nails"},
            {"Nail", 13, Shared, "[NailPoint]"},
            {"NailPoint", 13, Plain, "#point"},
            {"VertexIdCreator", 0, Plain, "u"},
            {"NailRestoreOwner", 0, Plain, "*NailRestore"},
            {"NailRestore", 0, Shared, "{t,[NailChange]} (LaterChanges)", "*ListSurface"},
            {"LaterChanges", 0, Plain, "t [NailChange]"},
            {"NailChange", 0, Plain, "NailIndex #change"},
            {"NailIndex", 0, Plain, "i i"},
            {"VertexData", 13, Plain, "Point l i #marks"},
            {"RotationalFieldInstance", 1, Plain, "@RotationalField b b i [b] [b] SpindleState"},
            {"RotationalField", 0, Shared, "DexelField DexelField", "Axis Axis Origin Origin"},
            {"DexelField", 0, Plain, "Field1d DexelBounds [*Nail]"},
            {"Field1d", 0, Plain, "Axis Origin"},
            {"DexelBounds", 0, Plain, "f f"},
            {"SpindleState", 0, Plain, "e b b i i"},
            {"InitialStock", 0, Shared, "", "Box"},
            {"InitialCube", 0, Shared, "InitialStock", "Point Point", "qdvInitStockCube"},
            {"InitialCylinder", 0, Shared, "InitialStock", "f f Point Point", "qdvInitStockCylinder"},
            {"InitialMesh", 2, Shared, "InitialStock", "[@Mesh]", "qdvInitStockMesh"},
            {"InitialRevolved", 1, Shared, "InitialStock", "Contour e", "qdvInitStockRevolved"},
            // geometry
            {"Mesh", 0, Shared, "ContainerMesh", "i"},
            {"ContainerMesh", 2, Plain, "i [Point] [Triangle] [Point] f"},
            {"Triangle", 1, Plain, "l l l i i i Point"},
            {"Geometry2d", 0, Abstract, ""},
            {"Box2d", 0, Plain, "f f f f"},
            {"ClampedValue", 0, Plain, "f f f"},
            {"Line", 0, Shared, "Geometry2d f f f f Box2d b", "", "cadcam::qd2dLine<float>"},
            {"Arc", 0, Shared, "Geometry2d f f ClampedValue ClampedValue ClampedValue f f b f f b Box2d b b", "",
                "cadcam::qd2dArc<float>"},
            {"Contour", 1, Shared, "Geometry2d (@Geometry2d) Box2d b", "", "cadcam::qd2dContour<float>"},
            // targets
            {"Target", 0, Plain, "@SharedTarget f f Color"},
            {"SharedTarget", 1, Shared, "@Mesh"},
            // the simulation
            {"Player", 5, Plain, "u u [Frame] {t,PlayerRestorePoint} t"},
            {"PlayerRestorePoint", 1, Plain, "u [Frame]"},
            {"SimulationList", 2, Plain, "MoveList ToolList EventList BehaviorMap ParameterList WireAnalyzer"},
            {"MoveList", 3, Plain, "#moves [i] {t,i} [MoveOwner] t *MoveCache b"},
            {"MoveCache", 0, Shared, "#nothing"},
            {"MoveOwner", 0, Plain, "*Move"},
            {"Move", 4, Shared, "*ToolTrace MoveParameters f l"},
            {"MoveParameters", 1, Shared, "i f s u i b b b"},
            {"ToolTrace", 0, Abstract, ""},
            {"LinearTrace", 0, Abstract, "ToolTrace"},
            {"GeneralLinearTrace", 0, Shared, "LinearTrace Frame Frame", "", "qdvGeneralLinearToolTrace"},
            {"RevolvedLinearTrace", 0, Shared, "LinearTrace Point Point Point Point", "", "qdvRevolvedLinearToolTrace"},
            {"HelixTrace", 0, Abstract, "ToolTrace Frame Point Point"},
            {"TwoPointHelixTrace", 1, Shared, "HelixTrace Frame", "", "qdvHelixToolTrace"},
            {"SweepHelixTrace", 0, Shared, "HelixTrace f f f", "", "qdvSweepHelixToolTrace"},
            {"ThreadTrace", 2, Shared, "ToolTrace Frame Frame Frame Frame e b f f", "", "qdvGrindingThreadToolTrace"},
            {"OldThreadTrace", 1, Shared, "ThreadTrace Frame Frame f f b", "", "qdvThreadToolTrace"},
            {"ToolList", 2, Plain, "[@Tool] {t,i} [@Tool] t"},
            {"EventList", 3, Plain, "[IndexedEvent] {t,i} [IndexedEvent] t"},
            {"IndexedEvent", 0, Plain, "u @Event"},
            {"Event", 1, Abstract, ""},
            {"ToolChangeEvent", 0, Shared, "Event", "", "qdvToolMoveSimulationList::ToolChangeEvent"},
            {"ResetSpindleEvent", 0, Shared, "Event", "", "qdvToolMoveSimulationList::ResetTurningSpindleModeEvent"},
            {"SetSpindleEvent", 0, Shared, "Event", "e", "qdvToolMoveSimulationList::SetTurningSpindleModeEvent"},
            {"SetAxisEvent", 0, Shared, "Event", "e", "qdvToolMoveSimulationList::SetTurningRotaryAxisEvent"},
            {"ChunksEvent", 0, Shared, "Event", "SpindleState i [Point] f b",
                "qdvToolMoveSimulationList::DeleteOrKeepChunksEvent"},
            {"RevolvedEvent", 0, Shared, "Event", "Contour e MoveStamp",
                "qdvToolMoveSimulationList::BooleanIntersectRevolvedEvent"},
            {"MoveStamp", 0, Plain, "i ToolPart b b"},
            {"ToolPart", 0, Plain, "e"},
            {"BehaviorMap", 2, Plain, "{i,BehaviorHistory}"},
            {"BehaviorHistory", 1, Plain, "{i,ToolBehavior} u {t,BehaviorRestorePoint} {i,ToolBehavior} t"},
            {"BehaviorRestorePoint", 0, Plain, "u i ToolBehavior"},
            {"ParameterList", 0, Plain,
                "u TrackedParameters Changes<e> Changes<f> Changes<Tolerances> Changes<SafetyDistances> Changes<b> "
                "Changes<Point> Changes<f> Changes<f> Changes<ExperimentalSettings> Changes<b>"},
            {"TrackedParameters", 0, Plain, "e f Tolerances SafetyDistances b Point f f ExperimentalSettings b"},
            {"Tolerances", 0, Plain, "f f f f f f f"},
            {"SafetyDistances", 0, Plain, "f f f f"},
            {"WireAnalyzer", 2, Plain, "b b b b b"},
            // what goes on from move to move
            {"PositionTracker", 0, Plain, "<PositionKey,Frame> <PositionKey>"},
            {"PositionKey", 0, Plain, "ToolElementId b"},
            {"ToolElementId", 0, Plain, "i i"},
            {"RapidSplitter", 1, Plain, "<SplitKey,RapidSplit> <SplitKey> <ToolElementId,Point> <ToolElementId>"},
            {"SplitKey", 0, Plain, "ToolElementId b"},
            {"RapidSplit", 0, Plain, "f Point"},
            {"Interleaving", 0, Plain, "i i"},
            {"CommonSlice", 0, Shared, "PositionTracker RapidSplitter", "*Workpiece Interleaving"},
            {"FieldSlice", 0, Shared, "", "*FieldWorkpiece Interleaving"},
            {"ExtFieldSlice", 0, Shared, "", "*ExtFieldWorkpiece Interleaving"},
            {"ListSurfaceSlice", 0, Shared, "", "*ListSurface Interleaving"},
            // the rest
            {"StockRefine", 2, Plain, "b i [RefineBox] b i [RefineBox]"},
            {"RefineBox", 0, Plain, "AlignedBox i i"},
            {"AlignedBox", 0, Plain, "Vector3 Vector3"},
            {"Vector3", 0, Plain, "f f f"},
            {"SimulationRestore", 2, Plain, "{t,s} t"},
            {"CollisionChecker", 0, Plain, "i {i,@MovingMesh}"},
            {"MovingMesh", 1, Shared, "@Mesh {f,u} Frame b"},
        };
        return schema;
    }

    /// The classes of templates come out of their names.
    const Class& Find(const std::string& name)
    {
        // A name is worked out once; later calls get the same entry.
        if (const auto known = m_known.find(name); known != m_known.end())
            return known->second;
        Class made{name};
        const auto& schema = GetSchema();
        // A name in the schema is taken from there, others are taken apart. Changes<f> becomes
        // "{u,f} {t,ChangePoint<f>} {u,f} t", and ChangePoint<f> in turn "u i f". Lists, maps,
        // hash tables, pairs and handles get no fields, since ReadContent reads them by how their
        // names begin. Any other name throws.
        if (const auto found = std::ranges::find(schema, name, &Class::name); found != schema.end())
            made = *found;
        else if (const std::string inner = GetInner(name); name.starts_with("Changes<"))
            made.fields = "{u," + inner + "} {t,ChangePoint<" + inner + ">} {u," + inner + "} t";
        else if (name.starts_with("ChangePoint<"))
            made.fields = "u i " + inner;
        else if (name.starts_with("Structures<"))
            made.fields = "Slices<" + inner + ">";
        else if (name.starts_with("Slices<"))
            made.fields = "i [SliceOwner<" + inner + ">]";
        else if (name.starts_with("SliceOwner<"))
            made.fields = "*" + inner;
        else if (name.starts_with('@'))
            made.version = 1;
        else if (std::string_view("[({<").find(name[0]) == std::string_view::npos && !name.starts_with("pair "))
            throw std::runtime_error("no class " + name);
        // Lists of these three number types stand in the file without numbering flag and version;
        // a list such as "[Point]" has both.
        made.hasFrame = name != "[b]" && name != "[i]" && name != "[f]";
        // Entries of a std::map stay where they are when others are added, so callers may keep the
        // reference while nested classes are looked up.
        return m_known.emplace(name, made).first->second;
    }

    static std::string GetInner(const std::string& name)
    {
        // Takes what lies between the first "<" and the last character: in "Changes<f>" the
        // bracket is at 7 of 10 characters, which leaves one, "f".
        const std::size_t start = name.find('<');
        return start == std::string::npos ? "" : name.substr(start + 1, name.size() - start - 2);
    }

    template <class T>
    T Get()
    {
        T value{};
        std::size_t size = sizeof value;
        m_stream.Read(&value, size);
        // Read reports in size how much it got, so a short read throws instead of returning half a
        // number.
        if (size != sizeof value)
            Fail("the file ends");
        return value;
    }

    std::string GetText()
    {
        // A text is an 8-byte count and then units of 2 bytes. Cutting each to a char is enough
        // for the keys of the schema, which are plain ASCII.
        std::string text;
        for (auto size = Get<std::uint64_t>(); size > 0; --size)
            text += static_cast<char>(Get<char16_t>());
        return text;
    }

    [[noreturn]] void Fail(const std::string& text) const
    {
        // Names the classes being read, from the outside in, as in "SimulationList / MoveList /
        // version of Move is 3 instead of 4 at byte 812". The position is the one after the value
        // that was read. The path isn't cleared by the exception, so a reader can't go on after
        // it.
        std::string place;
        for (const std::string& name : m_path)
            place += name + " / ";
        throw std::runtime_error(place + text + " at byte " + std::to_string(m_stream.GetPosition()));
    }

    void Expect(const std::string& what, std::uint64_t found, std::uint64_t expected) const
    {
        if (found != expected)
            Fail(what + " is " + std::to_string(found) + " instead of " + std::to_string(expected));
    }

    // Also true of the text field "s"; class names are longer, and other fields carry a prefix or
    // brackets.
    static bool IsNumber(std::string_view field) { return field.size() == 1; }

    void ReadField(std::string_view field)
    {
        switch (field[0])
        {
        case '#':
            return ReadSpecial(field.substr(1));
        case '*':
            return ReadPointer(std::string(field.substr(1)));
        default:
            // In files that add material, ElementBehavior is read as AddingElementBehavior, which
            // has version 3 instead of 2 and one more byte. Names with brackets or "@" also go to
            // ReadObject, as classes of their own.
            if (!IsNumber(field))
                return ReadObject((m_isAdding && field == "ElementBehavior" ? "Adding" : "") + std::string(field));
        }
        // Numbers are kept as raw bits: a float of 1 leaves 0x3F800000 in m_last. Letters not
        // named here are read as 8 bytes.
        if (field == "s")
            GetText();
        else if (field == "b")
            m_last = Get<std::uint8_t>();
        else if (field == "i" || field == "e" || field == "f")
            m_last = Get<std::uint32_t>();
        else
            m_last = Get<std::uint64_t>();
    }

    std::size_t GetNumber(const std::string& name)
    {
        // A class gets the next free number when it is first met: after two others it becomes 2.
        // Lists, maps and pairs count as classes too, so leaving one out would shift all later
        // numbers.
        const auto known = std::ranges::find(m_classes, name);
        const auto number = static_cast<std::size_t>(known - m_classes.begin());
        if (known == m_classes.end())
            m_classes.push_back(name);
        return number;
    }

    void ReadFrame(const Class& type)
    {
        // The numbering flag and the version stand only before the first object of a class. The
        // exchange notes the class as met and returns whether it was so before.
        if (std::exchange(m_hadFrame[type.name], true) || !type.hasFrame)
            return;
        Expect("numbering of " + type.name, Get<std::uint8_t>(), type.kind == Shared);
        Expect("version of " + type.name, Get<std::uint32_t>(), type.version);
    }

    /// Whether the object is new.
    bool ReadObjectNumber(const Class& type)
    {
        if (type.kind != Shared)
            return true;
        // All numbered classes share one sequence. With three objects known, 3 announces a new
        // one, 1 refers to the second, whose content isn't repeated, and 4 is an error.
        const auto number = Get<std::uint32_t>();
        if (number > m_objects.size())
            Fail("object " + std::to_string(number) + " is unknown");
        if (number < m_objects.size())
        {
            // A known number must belong to an object of the same class, or the file and the
            // schema have drifted apart.
            if (m_objects[number] != type.name)
                Fail("object " + std::to_string(number) + " is no " + type.name);
            return false;
        }
        // Entered before its content is read, so that objects within get higher numbers and can
        // point back to it. A ListSurface needs this: its NailRestore begins with a pointer to
        // that same surface.
        m_objects.push_back(type.name);
        return true;
    }

    void ReadObject(const std::string& name)
    {
        const Class& type = Find(name);
        // The file doesn't contain the number of an object stored in place, but pointers further
        // on count its class, so it must be entered here.
        GetNumber(name);
        ReadFrame(type);
        // An object in place has its content right here, so its number can't be one that was given
        // before.
        if (!ReadObjectNumber(type))
            Fail(name + " is no new object");
        ReadContent(type, false);
    }

    /// Returns whether there was anything.
    void ReadPointer(const std::string& name)
    {
        // The class that the pointer names is numbered before the pointer is read, even if that is
        // null. Abstract classes get no number this way; theirs comes when they are read as the
        // base of an object.
        if (Find(name).kind != Abstract)
            GetNumber(name);
        // -1 is null, a number below the count of known classes is one of them, and one equal to
        // the count announces a new class, whose key follows. With 12 known classes, 5 is known,
        // 12 is new and 13 fails.
        const auto number = Get<std::int16_t>();
        m_wasNull = number == -1;
        if (m_wasNull)
            return;
        if (number < 0 || static_cast<std::size_t>(number) > m_classes.size())
            Fail("class " + std::to_string(number) + " is unknown");
        if (static_cast<std::size_t>(number) == m_classes.size())
        {
            const std::string key = GetText();
            const auto& schema = GetSchema();
            const auto found = std::ranges::find(schema, key, &Class::key);
            if (found == schema.end())
                Fail("no class " + key);
            // GetNumber enters the class as a side effect. If it returns another number, the class
            // was known already and the file should have used that one.
            if (GetNumber(found->name) != static_cast<std::size_t>(number))
                Fail(key + " isn't new");
        }
        const Class type = Find(m_classes[number]);
        // Only classes with numbered objects can stand behind pointers, since the object number
        // decides whether content follows.
        if (type.kind != Shared)
            Fail("a pointer to a " + type.name + " instead of a " + name);
        ReadFrame(type);
        // Content follows only at the first pointer to an object, and then the constructor fields
        // come before the others.
        if (ReadObjectNumber(type))
            ReadContent(type, true);
        // Pointers within the content may have been null and set this; the caller wants to know
        // about the outer one.
        m_wasNull = false;
    }

    void ReadContent(Class type, bool isConstructed)
    {
        // Each object read in full passes here once, with its class on the path until its content
        // ends.
        ++m_counts[type.name];
        m_path.push_back(type.name);
        // Drops the first and the last character: "[Point]" gives "Point" and "{t,i}" gives "t,i".
        const std::string inner = type.name.size() > 2 ? type.name.substr(1, type.name.size() - 2) : std::string();
        if (isConstructed)
            Read(type.constructor);
        if (type.name[0] == '@')
        {
            // A handle is a pointer to the object, followed by one to its SharedCount unless it is
            // null. A second handle to the same object finds both known and consists of numbers
            // alone.
            ReadPointer(type.name.substr(1));
            if (!m_wasNull)
                ReadPointer("SharedCount");
        }
        else if (type.name[0] == '[' || type.name[0] == '(' || type.name[0] == '{')
            ReadItems(type.name[0] == '{' ? "pair " + inner : inner, true);
        else if (type.name[0] == '<')
            ReadItems(inner, false);
        else if (type.name.starts_with("pair "))
            ReadPair(type.name.substr(5));
        else
            Read(type.fields);
        m_path.pop_back();
    }

    void ReadItems(const std::string& item, bool hasVersion)
    {
        const auto count = Get<std::uint64_t>();
        // Lists and maps give the version of their items even when they are empty: 1 for
        // "[Triangle]" and "[@Tool]", 0 for numbers, pointers and the pairs of a map. Hash tables
        // have no such field.
        if (hasVersion)
            Expect("version of items", Get<std::uint32_t>(),
                IsNumber(item) || item[0] == '*' ? 0 : std::uint64_t{Find(item).version});
        // In a map each pair is an object of a class of its own, with a class number and, at the
        // first one, a version. A hash table has its key and value side by side without that, so
        // "<PositionKey,Frame>" goes straight to ReadPair, while "<PositionKey>" has no comma and
        // holds keys alone.
        for (std::uint64_t i = 0; i < count; ++i)
            if (!hasVersion && item.find(',') != std::string::npos)
                ReadPair(item);
            else
                ReadField(item);
    }

    void ReadPair(const std::string& pair)
    {
        // Splits at the first comma, so a key's name must not contain one, while the value's may.
        const std::size_t comma = pair.find(',');
        ReadField(pair.substr(0, comma));
        ReadField(pair.substr(comma + 1));
    }

    /// The point of a nail as it lies among others.
    void ReadPoint()
    {
        constexpr std::uint32_t kExtraValue = 4;
        // These points have neither class number nor version. The parts up to the flags take 28
        // bytes; with the bit for the extra value 16 more follow, else 12, so a point has 44 or 40
        // bytes.
        Read("f f f f i");
        Expect("chunk", Get<std::uint32_t>(), 0xFFFFFFFF);
        const auto flags = Get<std::uint32_t>();
        Read(flags & kExtraValue ? "i i u" : "i u");
    }

    void ReadSpecial(std::string_view what)
    {
        // An unknown word fails in the last branch. This includes "#nothing" of MoveCache, so a
        // file passes only where the pointer to it is null.
        if (what == "point")
            ReadPoint();
        else if (what == "points")
            for (auto count = Get<std::uint64_t>(); count > 0; --count)
                ReadPoint();
        else if (what == "nails")
            ReadNails();
        else if (what == "moves")
            for (auto count = Get<std::int32_t>(); count > 0; --count)
                ReadPointer("Move");
        else if (what == "visualizer")
        {
            // One byte says whether a Visualizer follows. It then comes as an object in place, not
            // behind a pointer.
            if (Get<std::uint8_t>())
                ReadObject("Visualizer");
        }
        else if (what == "change")
        {
            // 0 stands before a pointer to a whole Nail, any other number before the fields of a
            // change with its two VertexData.
            if (Get<std::int32_t>() == 0)
                ReadPointer("Nail");
            else
                Read("i f f VertexData VertexData");
        }
        else if (what == "marks")
        {
            constexpr std::uint32_t kExtraValue = 4;
            const auto flags = Get<std::uint32_t>();
            // The flags decide the length of the rest: 20 bytes with the bit set, 8 without.
            Read(flags & kExtraValue ? "i i i l" : "i i");
        }
        else if (what == "tool")
        {
            // One tool reader, made at the first tool, serves the whole file and shares the
            // stream, so reading goes on behind the tool. It gets the file version that the
            // constructor has checked.
            if (!m_tools)
                m_tools = std::make_unique<cadcam::qdBITools>(m_stream, 2055);
            m_tools->ReadTool();
        }
        else
            Fail(std::string(what) + " can't be read");
    }

    void ReadNails()
    {
        const auto count = Get<std::uint64_t>();
        std::vector<std::uint64_t> sizes;
        // The sizes of all nails come before the first point. They are read one by one, so a count
        // that is too large ends with "the file ends" and not with one huge allocation.
        while (sizes.size() < count)
            sizes.push_back(Get<std::uint64_t>());
        for (const std::uint64_t size : sizes)
        {
            const auto isFull = Get<std::uint8_t>();
            const auto isEmpty = Get<std::uint8_t>();
            // Full nails have no points of their own. With sizes 3, 0 and 7, where the second is
            // full and the third empty, three points are read in all: the 7 is not a count.
            if (isFull)
                Expect("size of a common nail", size, 0);
            for (std::uint64_t i = 0; i < size && !isEmpty; ++i) // that of an empty one names its last cut
                ReadPoint();
        }
    }

    // Only referred to, so the stream must outlive the reader.
    misc::qdMemoryIOStream& m_stream;
    bool m_isAdding;
    std::unique_ptr<cadcam::qdBITools> m_tools;
    std::map<std::string, Class> m_known;
    std::vector<std::string> m_classes; ///< by number
    // The class name of each object, by object number; ReadObjectNumber compares later references
    // with it.
    std::vector<std::string> m_objects;
    std::map<std::string, bool> m_hadFrame;
    std::map<std::string, std::size_t> m_counts;
    std::vector<std::string> m_path;
    // Set by number fields alone; counts, versions, flags and object numbers leave it as it is.
    std::uint64_t m_last = 0;
    // How ReadPointer tells ReadContent that a handle is null and has no SharedCount behind it.
    bool m_wasNull = false;
};
