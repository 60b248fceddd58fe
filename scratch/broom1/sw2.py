exec(open('/tmp/broom1d/sw.py').read().split("open(R+'Off.h'")[0])
sub('ReduceSurface.cpp',
 ('if (!trial.isFlat)\n','if (!Off(47) && !trial.isFlat)\n'),
 ('        for (const std::uint32_t triangle : thin)\n            Widen','        if (!Off(50)) for (const std::uint32_t triangle : thin)\n            Widen'),
 ('        TurnLongSides(worker);','        if (!Off(51)) TurnLongSides(worker);'),
 ('    DropEmptyShells(surface, tolerance.kinds);','    if (!Off(52)) DropEmptyShells(surface, tolerance.kinds);'),
)
sub('SimplifyBlock.cpp',
 ('if (tolerance.keepsApart)\n','if (Off(48) && tolerance.keepsApart) ; else if (tolerance.keepsApart)\n'),
 ('        else\n            FindTurns','        else if (!Off(49))\n            FindTurns'),
)
