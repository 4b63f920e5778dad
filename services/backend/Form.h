// Reads the forms that bring files.
#pragma once
#include <string_view>

#include "services/backend/BackendServer.h"

namespace tovrik::standin {

// Adds the fields and files of a multipart form; `type` is its "multipart/form-data; boundary=...".
void ReadForm(std::string_view form, std::string_view type, BackendRequest& request);

}  // namespace tovrik::standin
