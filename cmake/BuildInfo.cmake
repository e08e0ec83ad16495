# Writes when the app was built, and from which commit, into FILE: the log viewer shows it.
execute_process(COMMAND git rev-parse --short HEAD WORKING_DIRECTORY ${CMAKE_CURRENT_LIST_DIR}
    OUTPUT_VARIABLE commit OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
string(TIMESTAMP now "%Y-%m-%d %H:%M")
file(WRITE ${FILE} "${now} ${commit}")
