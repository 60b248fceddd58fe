#!/bin/bash
# mk.sh OUT SRC... : replay with these sources instead
r=/work/chevron; b=$r/build/release; o=$1; shift; objs=()
for s in /tmp/chevron/replay.cpp "$@"; do ccache g++-12 -I$r -O2 -std=c++20 -ffp-contract=off -w -c $s -o $o.$(basename $s).o && objs+=($o.$(basename $s).o); done
g++-12 -o $o "${objs[@]}" -fuse-ld=lld -Wl,-z,muldefs $b/librendering.a $b/libsettings.a $b/libfoundation.a $b/libplatform.a $b/libqdverifiermath.a $b/libsettings.a $b/libfoundation.a $b/libplatform.a -lpthread
