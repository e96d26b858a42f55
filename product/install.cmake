# Runs at "cmake --install", when the prefix is known. The program's folder stays in one piece, as
# lib/mavelin; the desktop learns of it as the freedesktop.org Desktop Entry standard has it.
get_filename_component(prefix "${CMAKE_INSTALL_PREFIX}/" ABSOLUTE)

# For every user, whatever the umask of the one who installs.
set(readable OWNER_READ OWNER_WRITE GROUP_READ WORLD_READ)
set(executable ${readable} OWNER_EXECUTE GROUP_EXECUTE WORLD_EXECUTE)

# Everything is made ready apart, and then copied.
execute_process(COMMAND mktemp -d OUTPUT_VARIABLE ready OUTPUT_STRIP_TRAILING_WHITESPACE
  COMMAND_ERROR_IS_FATAL ANY)
file(COPY "${PROGRAM_FOLDER}/" DESTINATION "${ready}/lib/mavelin"
  FILE_PERMISSIONS ${readable} DIRECTORY_PERMISSIONS ${executable})

# A ".dll" is either code or a language's texts; only its content tells.
set(elf_magic 7f454c46)
file(GLOB_RECURSE files "${ready}/lib/mavelin/*")
foreach(file IN LISTS files)
  file(READ "${file}" magic LIMIT 4 HEX)
  if(magic STREQUAL elf_magic)
    execute_process(COMMAND "${STRIP}" --strip-unneeded "${file}" COMMAND_ERROR_IS_FATAL ANY)
    file(CHMOD "${file}" PERMISSIONS ${executable})
  endif()
endforeach()

file(MAKE_DIRECTORY "${ready}/bin")
file(CREATE_LINK ../lib/mavelin/Mavelin "${ready}/bin/Mavelin" SYMBOLIC)

set(command "${prefix}/bin/Mavelin")
# Where no desktop environment runs, xdg-open takes quotes for a part of the command's name.
if(NOT command MATCHES "^[A-Za-z0-9/._-]+$")
  set(command "\"${command}\"")
endif()
function(share source target)
  configure_file("${CMAKE_CURRENT_LIST_DIR}/${source}" "${ready}/share/${target}"
    @ONLY FILE_PERMISSIONS ${readable})
endfunction()
share(desktop/Mavelin.desktop.in applications/Mavelin.desktop)
share(desktop/Mavelin.xml mime/packages/Mavelin.xml)
share(../launcher/skins/brand/icon.svg icons/hicolor/scalable/apps/Mavelin.svg)

# File by file, so that folders which the prefix has already keep their permissions.
file(GLOB_RECURSE files RELATIVE "${ready}" "${ready}/*")
foreach(file IN LISTS files)
  get_filename_component(folder "${file}" DIRECTORY)
  execute_process(COMMAND sh -c [[umask 022; mkdir -p "$DESTDIR$0"]] "${prefix}/${folder}")
  file(INSTALL "${ready}/${file}" DESTINATION "${prefix}/${folder}" USE_SOURCE_PERMISSIONS)
endforeach()
file(REMOVE_RECURSE "${ready}")

# With DESTDIR a package is being made, and its manager renews the desktop's caches.
if("$ENV{DESTDIR}" STREQUAL "")
  execute_process(COMMAND sh -c [[
      umask 022
      XDG_DATA_DIRS="$0" update-mime-database "$0/mime" &&
      update-desktop-database "$0/applications" && touch "$0/icons/hicolor"]] "${prefix}/share"
    RESULT_VARIABLE failed)
  if(failed)
    message(WARNING "Mavelin is installed, but a double click on its files will not open it.")
  endif()
endif()
