#!/usr/bin/env bash
# Who may include whom; docs/architecture.md tells why. Tests are free.
cd "$(dirname "$0")/.."
status=0

# forbid <what is included, a Perl regular expression> <pathspec>...
forbid() {
    git grep -nP "^#include \"($1)" -- "${@:2}" ':!*_test.cpp' ':!*/testing/*' && status=1
}

forbid '(?!platform/)' platform
forbid 'platform/(?!base/)' platform/base
forbid 'platform/(?!base/|system/|formats/)' platform/system platform/formats
forbid 'platform/\w+/internal/' . ':!platform'
forbid '(?!platform/|codec/)' codec
forbid 'codec/(?!audio\.h|encoder_choice\.h|loader\.h)' . ':!codec' ':!outside/codecs'
forbid '(?!platform/|codec/|outside/)' outside
forbid 'launcher/|plugins/' engine
forbid 'engine/(?!interfaces/)' engine/interfaces launcher plugins
forbid 'engine/(objects|tasks)/' engine/disclib
forbid 'engine/tasks/' engine/objects
forbid 'plugins/' launcher
forbid '(?!platform/|setup/)' setup
# order <folder> <folder in it>...: from the bottom up; each includes only itself and those before it.
order() {
    local lower= folder
    for folder in "${@:2}"; do
        lower+="$folder/|"
        forbid "$1/(?!${lower%|}|\w+\.h)" "$1/$folder"
    done
}
order launcher foundation skin controls hubapi/interfaces suite_skin projects core dialogs hubapi \
    hubcontrols file_view media_library finder panes player frames app
order outside/recorder base data sound images drives jobs entries
forbid 'launcher/(?!hubapi/interfaces/)' launcher/hubapi/interfaces plugins
# A box over everything is for a command with a dialog; a run has its pane (DiskQuestion).
forbid 'plugins/framework/disk_wait.h|platform/dialogs/disk_wait.h' plugins \
    ':!plugins/framework/'{disk_wait.h,file_dialog.cpp} ':!plugins/audio/core/save_playlist.cpp'
# What a plug-in asks in a dialog of its own is a question of its task (TaskHost::ask).
git grep -n 'DoModal()' -- plugins ':!*_test.cpp' && status=1
# Which window is active, nobody knows by the time when a drive or a disk has answered (LateDialog).
git grep -nE 'DoModal\(GetActiveWindow\(\)\)' -- launcher plugins ':!*_test.cpp' && status=1
git grep -n 'CenteredMsgBox' -- launcher/player launcher/panes ':!*_test.cpp' && status=1
# What a timer or a drive brings up waits for its user as a LateDialog, never in a way of its own.
# The boxes in these files answer a click, or are part of such a dialog.
git grep -lE '\b(SetTimer|later|onEvent)\(' -- launcher plugins ':!*_test.cpp' ':!launcher/dialogs' \
    ':!launcher/file_view/file_commands.cpp' ':!launcher/frames/full/handed_over_files.cpp' \
    ':!launcher/hubapi/media_prompt/simulated_tray.cpp' ':!launcher/player/player_messages.cpp' |
    xargs grep -nE 'MessageBox\(|CenteredMsgBox' && status=1
# It may turn a page, which takes nothing from anybody.
git grep -n 'waitForUser()' -- launcher plugins ':!plugins/archive/backup/backup_desk.cpp' && status=1
git grep -nE '^#include <Q' -- . ':!platform' ':!bench' && status=1

# Whether a project is saved, its Project knows, not the bag of the task's properties.
git grep -nE '[GS]etBool\(TPBT_Modified' -- . && status=1

[ $status -eq 0 ] || echo "These lines break the rules of docs/architecture.md." >&2
exit $status
