#!/bin/bash
# qs.sh OUTDIR [CHANGED SOURCES]: the shared library with changed sources in /tmp/lead/OUTDIR
root=/work/meshes; build=$root/build/release; out=/tmp/lead/$1; shift; dir=$(mktemp -d); trap "rm -rf $dir" EXIT; mkdir -p $out
for f in "$@"; do
 cmd=$(cd $build; ninja -t commands libqdVerifier.so.1.0.0 | grep -- "-c .*/$(basename $f)\$" | tail -1 | sed 's/^.*ccache //')
 (cd $build; eval "$(echo "$cmd" | sed "s, -o [^ ]*, -o $dir/$(basename $f).o,; s, -MF [^ ]*, -MF $dir/d,; s, -c .*, -c $f,")") || exit 1
done
cmd=$(cd $build; ninja -t commands libqdVerifier.so.1.0.0 | tail -1 | sed 's/^: && //; s/ && :$//')
for f in "$@"; do o=$(echo "$cmd" | tr ' ' '\n' | grep "/$(basename $f).o$" | head -1); [ -n "$o" ] || { echo "no $f"; exit 1; }; cmd=${cmd//$o/$dir/$(basename $f).o}; done
cd $build; eval "$(echo "$cmd" | sed "s, -o [^ ]*, -o $out/libqdVerifier.so.1,")"
ls -la $out/libqdVerifier.so.1
