#!/usr/bin/env bash
# What users read has one word for each thing; docs/languages.md lists them. These are the others.
cd "$(dirname "$0")/.."
status=0

# forbid <Perl regular expression> <pathspec>...
forbid() {
    git grep -nP "$1" -- "${@:2}" && status=1
}

english=({launcher,plugins}/'*/ENU/*' '*/skin*/text.xml')
forbid '\b[Ss]ongs?\b|(Add|Find|Convert)(ing)? audio|[Aa]udio (file|finder)' "${english[@]}"
forbid '\b[Uu]ntouched|\b[Ss]poil|\b[Gg]ive up|[Nn]othing was written' "${english[@]}"
forbid '[Ss]ide bar|[Cc]olour|[Cc]ancelled' "${english[@]}"

german=('*/DEU/*' '*/text_ge.xml')
forbid '\bLied(er)?\b|Klänge|Audiodatei|\bLade\b|[Bb]espielt|[Ee]rgänz' "${german[@]}"
forbid '[Uu]nberührt|[Uu]nversehrt|[Ww]eglassen|[Aa]ufgeben|[Aa]nhalten|Wiederholen' "${german[@]}"
forbid '[Nn]ichts( wurde)? geschrieben|Discs? schreiben' "${german[@]}"

# Texts for image files, which people without a recorder read, speak of nothing that they lack.
ofImage='id="1\d{5}"|\.image\.estr'
forbid "($ofImage).*(\b[Dd]iscs?\b(?! images?)|\b([Dd]rive|[Rr]ecorder|[Ss]peed)s?\b)" "${english[@]}"
forbid "($ofImage).*(\bDiscs?\b(?!-Abbild)|Laufwerk|Brenner|[Gg]eschwindigkeit)" "${german[@]}"

[ $status -eq 0 ] || echo "docs/languages.md has other words for these." >&2

# Every text is there in both languages, and once. Two changes may have taken the same free number.
ids() { grep -oE '<string id="[0-9]+"|<[A-Za-z0-9.]+\.estr' "$1" | sort; }
while read -r file; do
    other=${file/ENU/DEU}
    [ "$other" != "$file" ] || other=${file/text.xml/text_ge.xml}
    ids "$file" | uniq -d | grep . >&2 && { echo "$file has these twice." >&2; status=1; }
    diff <(ids "$file") <(ids "$other") >&2 || { echo "$file and $other differ." >&2; status=1; }
done < <(git ls-files {launcher,plugins}/'*/ENU/strings.xml' 'plugins/*/skin/text.xml')
exit $status
