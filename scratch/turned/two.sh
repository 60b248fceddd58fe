# two.sh OLD NEW VIEW OUT: near views side by side, and wires
rm -rf tw; mkdir -p tw/a tw/b; ./$1.b $3 tw/a >/dev/null; ./$2.b $3 tw/b >/dev/null
/work/desk/gallery/sheet $4 2 "tw/a/$3.png" "tw/b/$3.png"
