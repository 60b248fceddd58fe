# try.sh NAME: /tmp/sides/hw/HiddenWalls.cpp into /tmp/sides/NAME.lib; then mk.sh NAME
set -e
mkdir -p /tmp/sides/hw; cd /work/sides/build/release
ninja -C . -t commands CMakeFiles/triangulation.dir/qdVerifierCore/src/triangulation/HiddenWalls.cpp.o | tail -1 > /tmp/sides/hw/c.txt
sed -e 's#-MD.*#-o /tmp/sides/hw/h.o -c /tmp/sides/hw/HiddenWalls.cpp#' /tmp/sides/hw/c.txt > /tmp/sides/hw/c.sh; bash /tmp/sides/hw/c.sh
ninja -C . -t commands qdVerifier | grep -- "-o libqdVerifier.so.1.0.0" | tail -1 > /tmp/sides/hw/l.txt
mkdir -p /tmp/sides/$1.lib; rm -f /tmp/sides/$1.lib/*
sed -e "s#-o libqdVerifier.so.1.0.0#-o /tmp/sides/$1.lib/libqdVerifier.so.1#; s#CMakeFiles/triangulation.dir/qdVerifierCore/src/triangulation/HiddenWalls.cpp.o#/tmp/sides/hw/h.o#" /tmp/sides/hw/l.txt > /tmp/sides/hw/l.sh; bash /tmp/sides/hw/l.sh
