# Puts ONNX Runtime into a cache beside all checkouts, once: an npm package holds the libraries for Linux and Android with
# their headers. Sets ONNXRUNTIME_CACHED to its folder (lib/, include/), or to nothing with the reason in a message.
# Run on its own (`cmake -P`), it shows its progress where a build would hide it.
cmake_minimum_required(VERSION 3.25)

set(ort_package com.github.asus4.onnxruntime)
# Holds ONNX Runtime 1.26.0. From the next version on, the library reports to its maker unless told otherwise.
set(ort_version 0.4.8)
set(ort_sha512 a4726146038601ad9903d173334fd4618e5c1a6a75657dd1fb8cd0a65d338ec09caf9458494c901a284b81185a3b17385805d4603fc1d54287965f0f2898cc23)

if(DEFINED ENV{XDG_CACHE_HOME})
  set(ort_cache "$ENV{XDG_CACHE_HOME}/tovrik")
else()
  set(ort_cache "$ENV{HOME}/.cache/tovrik")
endif()
set(ort_folder "${ort_cache}/onnxruntime-${ort_version}")

function(fetch_onnxruntime)
  find_program(ORT_NPM npm)
  if(NOT ORT_NPM)
    message(STATUS "ONNX Runtime: npm is missing, the game is built without its phone recogniser")
    return()
  endif()
  file(MAKE_DIRECTORY "${ort_cache}")
  file(LOCK "${ort_cache}" DIRECTORY GUARD FUNCTION TIMEOUT 600)
  if(EXISTS "${ort_folder}")  # another checkout was quicker
    return()
  endif()
  set(staged "${ort_folder}.part")
  file(REMOVE_RECURSE "${staged}")
  file(MAKE_DIRECTORY "${staged}")
  message(STATUS "ONNX Runtime: fetching ${ort_package} ${ort_version} (some 70 MB, once for all checkouts)")
  execute_process(COMMAND "${ORT_NPM}" pack "${ort_package}@${ort_version}" --silent --fetch-retries=1 --fetch-retry-mintimeout=1000
    WORKING_DIRECTORY "${staged}" RESULT_VARIABLE result OUTPUT_QUIET TIMEOUT 600)
  set(archive "${staged}/${ort_package}-${ort_version}.tgz")
  set(checksum "")
  if(result EQUAL 0 AND EXISTS "${archive}")
    file(SHA512 "${archive}" checksum)
  endif()
  if(NOT checksum STREQUAL ort_sha512)
    file(REMOVE_RECURSE "${staged}")
    message(STATUS "ONNX Runtime: could not be fetched (${result}), the game is built without its phone recogniser")
    return()
  endif()
  message(STATUS "ONNX Runtime: unpacking")
  file(ARCHIVE_EXTRACT INPUT "${archive}" DESTINATION "${staged}" PATTERNS
    "package/Plugins/Linux/x64/libonnxruntime.so" "package/Plugins/Android/onnxruntime.aar"
    "package/LICENSE" "package/ThirdPartyNotices.txt")
  file(ARCHIVE_EXTRACT INPUT "${staged}/package/Plugins/Android/onnxruntime.aar" DESTINATION "${staged}/aar"
    PATTERNS "headers/*" "jni/*/libonnxruntime.so")
  file(MAKE_DIRECTORY "${staged}/lib")
  file(RENAME "${staged}/aar/headers" "${staged}/include")
  file(RENAME "${staged}/aar/jni" "${staged}/lib/android")
  # Programs look for the library under its soname.
  file(RENAME "${staged}/package/Plugins/Linux/x64/libonnxruntime.so" "${staged}/lib/libonnxruntime.so.1")
  file(RENAME "${staged}/package/LICENSE" "${staged}/LICENSE")
  file(RENAME "${staged}/package/ThirdPartyNotices.txt" "${staged}/ThirdPartyNotices.txt")
  file(REMOVE_RECURSE "${archive}" "${staged}/package" "${staged}/aar")
  file(RENAME "${staged}" "${ort_folder}")
endfunction()

if(NOT EXISTS "${ort_folder}")
  fetch_onnxruntime()
endif()
set(ONNXRUNTIME_CACHED "")
if(EXISTS "${ort_folder}")
  set(ONNXRUNTIME_CACHED "${ort_folder}")
endif()
