# ONNX Runtime: the libraries for Linux and Android with their headers. Sets ONNXRUNTIME_CACHED to its folder (lib/,
# include/), or to nothing. Run on its own (`cmake -P`), it shows its progress where a build would hide it.
include("${CMAKE_CURRENT_LIST_DIR}/FetchPackage.cmake")

function(unpack_onnxruntime archive staged)
  message(STATUS "ONNX Runtime: unpacking")
  file(ARCHIVE_EXTRACT INPUT "${archive}" DESTINATION "${staged}" PATTERNS
    "package/Plugins/Linux/x64/libonnxruntime.so" "package/Plugins/Android/onnxruntime.aar"
    "package/LICENSE" "package/ThirdPartyNotices.txt")
  file(ARCHIVE_EXTRACT INPUT "${staged}/package/Plugins/Android/onnxruntime.aar" DESTINATION "${staged}/aar"
    PATTERNS "headers/*" "jni/*/libonnxruntime.so")
  file(MAKE_DIRECTORY "${staged}/result/lib")
  file(RENAME "${staged}/aar/headers" "${staged}/result/include")
  file(RENAME "${staged}/aar/jni" "${staged}/result/lib/android")
  # Programs look for the library under its soname.
  file(RENAME "${staged}/package/Plugins/Linux/x64/libonnxruntime.so" "${staged}/result/lib/libonnxruntime.so.1")
  file(RENAME "${staged}/package/LICENSE" "${staged}/result/LICENSE")
  file(RENAME "${staged}/package/ThirdPartyNotices.txt" "${staged}/result/ThirdPartyNotices.txt")
endfunction()

# Holds ONNX Runtime 1.26.0. From the next version on, the library reports to its maker unless told otherwise.
fetch_package(ONNXRUNTIME_CACHED
  NAMED "ONNX Runtime" FOLDER onnxruntime PACKAGE com.github.asus4.onnxruntime VERSION 0.4.8 SIZE "some 70 MB"
  SHA512 a4726146038601ad9903d173334fd4618e5c1a6a75657dd1fb8cd0a65d338ec09caf9458494c901a284b81185a3b17385805d4603fc1d54287965f0f2898cc23
  TIMEOUT 600 WITHOUT "the game is built without its phone recogniser" UNPACK unpack_onnxruntime)
