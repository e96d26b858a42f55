# wish drag_source.tcl <state file> <file>...: a patch in the screen's corner from which the files
# can be dragged (XDND). It notes in the state file how far the drag has come.
package require tkdnd
set files [lassign $argv state]

proc note {word} {
    set file [open $::state a]
    puts $file $word
    close $file
}

wm overrideredirect . 1
wm geometry . 60x60+0+0
tkdnd::drag_source register . DND_Files
bind . <<DragInitCmd>> {note begun; list copy DND_Files $files}
bind . <<DragEndCmd>> {note over; wm withdraw .}
# TkDND has no event for the target's answer, and a drop before that answer is lost.
trace add execution tkdnd::xdnd::_HandleXdndStatus leave {apply {args {
    if {$::tkdnd::xdnd::_dodragdrop_drop_target_accepts_drop} {note accepted}
}}}
tkwait visibility .
note ready
