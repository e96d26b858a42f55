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

[ $status -eq 0 ] || echo "docs/languages.md has other words for these." >&2
exit $status
