# wish writer.tcl <file>: another program, in which somebody writes. The file holds the text.
lassign $argv file
wm title . Letter
entry .text -textvariable text -width 60 -font {Helvetica 24}
pack .text
trace add variable text write {apply {args {
    set channel [open $::file w]
    puts -nonewline $channel $::text
    close $channel
}}}
focus .text
tkwait visibility .text
set text ""
