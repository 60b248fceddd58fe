p='/work/hexagon/qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
def r(a,b):
    global s
    assert s.count(a)==1,a
    s=s.replace(a,b)
r("constexpr float kStraight = 0.8f;   // cosine of the largest turn","constexpr float kStraight = 0.8f;   // cosine of the largest turn across the widest gap; nearer ends may turn more")
r("""            if (distance < least && Dot(from->way, to->way) < -kStraight * most && places[to->place].count == 1 &&
                places[to->place].strokes != place.strokes)""","""            if (distance < least && Dot(from->way, to->way) < most - (1 + kStraight) * distance &&
                places[to->place].count == 1 && places[to->place].strokes != place.strokes)""")
r("""        const bool isHeavy = weight >= kEnough && std::ranges::any_of(line, isSharp);
""","""        // Where a nail on a ridge looks between its sides, two short lines run beside each other. The sharper one goes on.
        const auto getOthers = [&](std::uint32_t end) // sharpness there without the sharpest one
        { return (places[end].sum - places[end].sharpness) / static_cast<float>(places[end].count - 1); };
        const bool goesOn = fewest > 2 && length < kShort &&
            std::min(places[lineEnds[0]].sharpness, places[lineEnds[1]].sharpness) > GetLeastSharpness() &&
            strokes[line.front()].sharpness + strokes[line.back()].sharpness >=
                kEnough * (getOthers(lineEnds[0]) + getOthers(lineEnds[1]));
        const bool isHeavy = goesOn || (weight >= kEnough && std::ranges::any_of(line, isSharp));
""")
r("""        constexpr float kSpeck = 0.06f; ""","""        constexpr float kShort = 0.7f;     // four nail distances
        constexpr float kSpeck = 0.06f; """)
r("places[end].count > 1 || isSharp(line.front()) ? kFading : 0;","places[end].count > 1 || !isInSight(end) ? kFading : 0;")
r("// the longest way from a blunt end to where a line is strong","// the longest way from a loose end to where a line is strong")
open(p,'w').write(s)
