import sys,re
s=open(sys.argv[1]).read()
def r(a,b,n=1):
    global s
    assert s.count(a)==n,(s.count(a),a)
    s=s.replace(a,b)
# type
s=s.replace('std::optional<std::array<End, 2>>','Sides')
r('''/// Follows the surface in a plane of the grid''','''/// What lies beside a narrow surface.
using Sides = std::optional<std::array<End, 2>>;

/// Follows the surface in a plane of the grid''')
i=s.index('/// What is on both sides of a small fillet in a hollow'); j=s.index('{\n',i)
s=s[:i]+'''/// What is on both sides of a fillet in a hollow corner, as at the foot of a wall, if the end is in one; none if that
/// is to be shown. Nails all along it, moved to one plane, tell the same wherever an end is on it.
std::optional<Sides> FindFoot(const qdvExtFieldWorkpiece& stock, const End& own)
'''+s[j:]
r('FindSidesOfFoot','FindFoot')
r('''    const double largest = 1.2 * spacing; // radius; each end tells another one, as they are no arcs
''','')
r('''    if (together < kSharpest || getDepth(bottom, *one) + getDepth(bottom, *other) >= largest * (2 - together) ||
        std::ranges::any_of(ends, isBelow))
        return std::nullopt;
    return std::array{*one, *other};
''','''    if (together < kSharpest || std::ranges::any_of(ends, isBelow))
        return std::nullopt;
    const double depth = getDepth(bottom, *one) + getDepth(bottom, *other);
    return depth < kLargestFillet * spacing * (2 - together) ? Sides({*one, *other}) : Sides();
''')
r('''constexpr std::array<GridPoint, 8> kWays''','''constexpr double kLargestFillet = 1.2; ///< the radius of milled ones that are left out, in nail distances

constexpr std::array<GridPoint, 8> kWays''')
r('''        constexpr double kLargestFillet = 1.38;  // of milled ones, in nail distances as all here; others are shown
        constexpr double kLargestRounding = 1.5; // of edges, whose chamfers may have legs of 0.88
''','''        constexpr double kLargestRounding = 1.5; // of edges, whose chamfers may have legs of 0.88
''')
r('''        if (m_foot || IsWide(m_ends.front()))
            return m_foot;
''','''        if (m_foot)
            return *m_foot;
        if (IsWide(m_ends.front()))
            return std::nullopt;
''')
r('    Sides m_foot; ///< what is beside it','    std::optional<Sides> m_foot;')
r('''        constexpr int kMostSteps = 5;
        constexpr int kMostInHollow = 8;     // an engraved line has a round end
''','''        constexpr int kMostSteps = 8;        // an engraved line has a round end
''')
r('(bend < 0 ? kMostInHollow : kMostSteps)','kMostSteps')
r('''        constexpr double kLargestFillet = 4; // its radius; floors of grooves around a drum rise more gently to a wall
''','')
r('''            const double ofFillet = std::min(kNarrowAlone, kLargestFillet * Length(next.normal - last.normal));
            const double narrow = isOwn ? kNarrowAlone : !goesOn && bend < 0 ? ofFillet : kNarrow;
            if (!(width < narrow * m_spacing))
''','''            if (!(width < (isOwn ? kNarrowAlone : kNarrow) * m_spacing))
''')
i=s.index('    /// Whether an end is on the same fillet between both sides'); j=s.index('    /// Whether a nail beside meets the same surface where')
s=s[:i]+s[j:]
r(''' as at corners of strokes and faces. The
    /// fillet of a mill that goes askew to its axis is no arc: it seems larger or smaller, wherever a nail meets it.
''',''' as at corners of strokes and faces.
''')
r('''            if (!next)
                continue;
            const End end = MakeEnd(nail, *next);
            const bool isStraight = way.x == 0 || way.y == 0; // flat ones may only touch at a corner
            if (!(isStraight && end.IsOn(m_end, kRound, kStep * m_spacing)) && !IsOnFillet(end))
                continue;
''','''            if (!next || !MakeEnd(nail, *next).IsOn(m_end, kRound, kStep * m_spacing))
                continue;
''')
r('            m_sides = FindSides(way);\n            if (!m_sides)','            const Sides sides = FindSides(way);\n            if (!sides)')
r('= *m_sides;','= *sides;')
s=re.sub(r'    Sides m_sides; .*\n','',s)
open(sys.argv[2],'w').write(s)
