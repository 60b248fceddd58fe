#!/usr/bin/env bash
# Installs the library into a temporary folder, and builds and runs a small host that finds it there.
# Then looks whether hosts can make all types that the installed headers name, and link all that they declare.
set -euo pipefail
build=$1 compiler=$2
host=$(dirname "$0")/host
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

cmake --install "$build" --prefix "$work/prefix" > "$work/install.log"
for hostCompiler in "$compiler" $(command -v clang++ || true); do # hosts may have another one
    cmake --fresh -S "$host" -B "$work/build" -G Ninja \
        -DCMAKE_CXX_COMPILER="$hostCompiler" -DCMAKE_PREFIX_PATH="$work/prefix"
    cmake --build "$work/build"
    "$work/build/host"
done

headers=$work/prefix/include/qdVerifier
kinds='^(class|struct|enum|enum class) (QD_API )?(\w+)'
grep -rhE "$kinds[^{]*;\$" "$headers" | sed -E "s/$kinds.*/\3/" | sort -u > "$work/named"
grep -rhE "$kinds([^;]*|.*\{.*)\$" "$headers" | sed -E "s/$kinds.*/\3/" | sort -u > "$work/known"
if comm -23 "$work/named" "$work/known" | grep .; then
    echo "Installed headers name these types, but none defines them."
    exit 1
fi

# The compiler tells the symbols of mere declarations only when it translates headers for Ada.
mkdir "$work/ada" && cd "$work/ada"
find "$headers" -name '*.h' -printf '#include "%P"\n' > headers.cpp
"$compiler" -std=c++20 -I "$headers" -fsyntax-only -fdump-ada-spec headers.cpp
if "$compiler" -std=c++20 -I "$headers" -M headers.cpp | grep /boost/; then
    echo "Installed headers need Boost, which hosts may lack."
    exit 1
fi
grep -ohE '"\w+"' ./*.ads | tr -d '"' | sort -u > declared

# What only the library's sources define: no header brings it, or else no source would miss it.
nm "$build"/*.a 2> /dev/null |
    awk '$2 ~ /[TDBR]/ { print $3 } $2 == "W" { weak[$3] } $1 == "U" { missed[$2] }
         END { for (name in missed) if (name in weak) print name }' | sort -u > defined
nm -D --defined-only "$work"/prefix/lib*/libqdVerifier.so | awk '{ print $3 }' | sort -u > exported
[ -s exported ]
if comm -12 declared defined | comm -23 - exported | c++filt | grep .; then
    echo "Installed headers declare these, but the library doesn't export them."
    exit 1
fi
