# Letters take minutes to learn, and the same maker always gives the same file of the same fonts: it is kept in the user's
# cache, for other build folders and for the next time. Runs with MAKER and its THREADS, the font list FONTS and the NAME
# of the file.

set(cache $ENV{XDG_CACHE_HOME})
if(NOT cache)
  set(cache $ENV{HOME}/.cache)
endif()

set(sources "${MAKER}" "${FONTS}")
file(STRINGS ${FONTS} fontLines REGEX "^[^#]*/")
foreach(line ${fontLines})
  string(REGEX MATCH "/.*" font "${line}")
  list(APPEND sources "${font}")
endforeach()
set(digests ${NAME})
foreach(source ${sources})
  if(EXISTS "${source}") # else the maker complains
    file(SHA256 "${source}" digest)
    string(APPEND digests ${digest})
  endif()
endforeach()
string(SHA256 key "${digests}")
set(kept ${cache}/quorvex/${key}-${NAME})

execute_process(COMMAND mkdir -p ${cache}/quorvex ERROR_QUIET)
# Another build folder may be learning the same letters just now.
file(LOCK ${cache}/quorvex/${key}.lock GUARD PROCESS RESULT_VARIABLE ignored)
execute_process(COMMAND sha256sum --check --status ${kept}.sum RESULT_VARIABLE isMissingOrDamaged ERROR_QUIET)
if(NOT isMissingOrDamaged)
  file(COPY_FILE ${kept} ${NAME})
  file(TOUCH ${NAME})
else()
  execute_process(COMMAND nice ${MAKER} --fonts ${FONTS} --threads ${THREADS} ${NAME} RESULT_VARIABLE failure)
  if(failure)
    message(FATAL_ERROR "${NAME} could not be made")
  endif()
  file(COPY_FILE ${NAME} ${kept}.new RESULT failure)
  if(NOT failure)
    file(RENAME ${kept}.new ${kept})
    file(SHA256 ${NAME} digest)
    file(WRITE ${kept}.sum "${digest}  ${kept}\n")
  endif()
endif()
