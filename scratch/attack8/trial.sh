# trial.sh CPP OUTLIB: library of the release build with one source replaced by /tmp/attack8.src/NAME
set -e
cd /work/attack8/build/release
rel=$1; out=$2; name=$(basename $rel .cpp)
obj=$(ninja -t targets all | grep -oE "^CMakeFiles/[a-zA-Z0-9_]+\.dir/$rel\.o" | head -1)
cmd=$(ninja -t commands $obj | tail -1)
src=$(echo "$cmd" | grep -oE '[^ ]+\.cpp$')
new="${cmd/$src//tmp/attack8.src/$name.cpp}"
new=$(echo "$new" | sed -E "s# -o [^ ]+# -o /tmp/attack8.src/$name.o#; s# -MF [^ ]+# -MF /tmp/attack8.src/$name.d#; s#ccache g#g#")
eval "$new"
link=$(ninja -t commands libqdVerifier.so.1.0.0 | tail -1)
mkdir -p $(dirname $out)
link="${link/$obj//tmp/attack8.src/$name.o}"
link=$(echo "$link" | sed -E "s#-o libqdVerifier.so.1.0.0#-o $out#; s#: && ##; s# && :##")
eval "$link"
